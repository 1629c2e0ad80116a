"""Gives the voice's network an ear for melody: `range` spreads it around `middle` hertz, `tune` lifts single sounds,
and `melody` tells what came of it, eighty times a second. With 1 for `range` and `tune` it speaks as before."""
import hashlib, json, sys
import numpy as np
import onnx
from onnx import TensorProto, helper, numpy_helper

folder = sys.argv[1]
model = onnx.load(f"{folder}/model.onnx", load_external_data=False)
graph = model.graph
lifted = next(node for node in graph.node if "height" in node.input)
at = list(graph.node).index(lifted)
pitch = lifted.input[0]
# Which sound each frame belongs to: the network lays its sounds out along time with this matrix.
laid = next(node for node in graph.node if node.output[0] == "911_whole").input[1]

def constant(name, value, kind=np.float32):
    graph.initializer.append(numpy_helper.from_array(np.array(value, kind), name))

for name in ("range", "middle", "tune"):
    graph.input.append(helper.make_tensor_value_info(name, TensorProto.FLOAT, ["tunes"] if name == "tune" else [1]))
constant("pitch_least", [1.0])
# Below this nobody sings: it is what the network writes where there is no voice.
constant("pitch_voiced", [70.0])
constant("tune_none", [0.0])
constant("tune_row", [1, -1], np.int64)
constant("tune_twice", [1, 1, -1], np.int64)
constant("tune_axis", [2], np.int64)
constant("tune_ends", [0, 0, 6, 0, 0, 6], np.int64)
node = helper.make_node
added = [
    node("Max", [pitch, "pitch_least"], ["pitch_some"]),
    node("Div", ["pitch_some", "middle"], ["pitch_share"]),
    node("Pow", ["pitch_share", "range"], ["pitch_spread"]),
    node("Mul", ["pitch_spread", "middle"], ["pitch_far"]),
    node("Greater", [pitch, "pitch_voiced"], ["pitch_sung"]),
    node("Where", ["pitch_sung", "pitch_far", pitch], ["pitch_wide"]),
    # One number a sound, or one for all; then one a frame, twice, and round at the edges.
    node("Shape", ["flat_lengths"], ["tune_count"]),
    node("Expand", ["tune", "tune_count"], ["tune_all"]),
    node("Abs", ["tune_all"], ["tune_size"]),
    node("Reshape", ["tune_size", "tune_row"], ["tune_line"]),
    node("MatMul", ["tune_line", laid], ["tune_frames"]),
    node("Unsqueeze", ["tune_frames", "tune_axis"], ["tune_tall"]),
    node("Concat", ["tune_tall", "tune_tall"], ["tune_pairs"], axis=2),
    node("Reshape", ["tune_pairs", "tune_twice"], ["tune_halves"]),
    node("Pad", ["tune_halves", "tune_ends"], ["tune_long"], mode="edge"),
    node("AveragePool", ["tune_long"], ["tune_round"], kernel_shape=[13]),
    node("Reshape", ["tune_round", "tune_row"], ["tune_curve"]),
    node("Mul", ["pitch_wide", "tune_curve"], ["pitch_curved"]),
    # Below 0 a sound is whispered, from one moment to the next.
    node("Greater", ["tune_all", "tune_none"], ["tune_sung"]),
    node("Cast", ["tune_sung"], ["tune_voiced"], to=TensorProto.FLOAT),
    node("Reshape", ["tune_voiced", "tune_row"], ["voiced_line"]),
    node("MatMul", ["voiced_line", laid], ["voiced_frames"]),
    node("Unsqueeze", ["voiced_frames", "tune_axis"], ["voiced_tall"]),
    node("Concat", ["voiced_tall", "voiced_tall"], ["voiced_pairs"], axis=2),
    node("Reshape", ["voiced_pairs", "tune_row"], ["voiced_halves"]),
    node("Mul", ["pitch_curved", "voiced_halves"], ["pitch_tuned"]),
]
for step, one in enumerate(added):
    graph.node.insert(at + step, one)
lifted.input[0] = "pitch_tuned"
graph.node.append(node("Identity", ["ab2"], ["melody"]))
graph.output.append(helper.make_tensor_value_info("melody", TensorProto.FLOAT, [1, "halves"]))
# flat_lengths has to be there before.

# `made` may leave out whole sounds at the beginning: `lead` says how many of them count.
graph.input.append(helper.make_tensor_value_info("lead", TensorProto.INT64, [1]))
first = next(one for one in graph.node if one.output[0] == "left_first")
first.input[2] = "lead"
first.output[0] = "left_lead"
graph.node.insert(list(graph.node).index(first) + 1, node("ReduceSum", ["left_lead"], ["left_first"], keepdims=1))
order = list(graph.node)
ready = {i.name for i in graph.initializer} | {i.name for i in graph.input}
for one in order:
    assert all(not i or i in ready for i in one.input), (one.op_type, one.input)
    ready |= set(one.output)
onnx.save(model, f"{folder}/model.onnx")
sums = json.load(open(f"{folder}/checksums.json"))
sums["model.onnx"] = hashlib.sha256(open(f"{folder}/model.onnx", "rb").read()).hexdigest()
with open(f"{folder}/checksums.json", "w") as file:
    file.write(json.dumps(sums, indent=2) + "\n")
