"""
Makes the voice's network say the same with a third less work: python quicken.py FOLDER (it holds model.onnx and its weights)

- A convolution over many samples becomes one product of matrices, whose weights lie as the processor wants them.
- A norm and the wave behind it take five steps over the samples instead of fifteen.
- A bias that the next norm takes out again isn't added.
- The spectrum of the voice's tone is a convolution too.

The weights are turned where they lie, so the files keep their size. Needs onnx and numpy.
"""

import hashlib
import json
import sys
from pathlib import Path

import numpy as np
import onnx
from onnx import TensorProto, numpy_helper
from onnx.helper import get_attribute_value, make_node

folder = Path(sys.argv[1])
model = onnx.load(folder / "model.onnx", load_external_data=False)
graph = model.graph
constants = {tensor.name: tensor for tensor in graph.initializer}
nodes = list(graph.node)


def where(tensor):
    entry = {part.key: part.value for part in tensor.external_data}
    return folder / entry["location"], int(entry["offset"]), int(entry["length"])


def value(name):
    tensor = constants[name]
    if tensor.data_location == TensorProto.EXTERNAL:
        path, offset, length = where(tensor)
        data = np.fromfile(path, np.uint8, length, offset=offset).tobytes()
        tensor = TensorProto(data_type=tensor.data_type, dims=tensor.dims, raw_data=data)
    return numpy_helper.to_array(tensor)


def constant(name, array):
    """A new one, once for each name."""
    name = f"new_{name}"
    if name not in constants:
        constants[name] = numpy_helper.from_array(np.asarray(array), name)
    return name


class Links:
    """Who makes a value, and who takes it."""

    def __init__(self):
        self.maker = {name: node for node in nodes for name in node.output}
        self.takers = {}
        for node in nodes:
            for name in dict.fromkeys(node.input):
                self.takers.setdefault(name, []).append(node)

    def next(self, node, kind):
        """The one node behind another, if it is of that kind."""
        found = self.takers.get(node.output[0], [])
        return found[0] if len(found) == 1 and found[0].op_type == kind else None


def other(node, name):
    return node.input[1] if node.input[0] == name else node.input[0]


def exchange(old, new):
    """New nodes in place of old ones, where the last of these stood."""
    at = max(place for place, node in enumerate(nodes) if any(node is one for one in old))
    nodes[at + 1 : at + 1] = new
    for one in old:
        del nodes[next(place for place, node in enumerate(nodes) if node is one)]


def flat(name):
    return make_node("Reshape", [name, constant("flat", np.int64([-1]))], [f"{name}_flat"])


def quicken_norms():
    """(x - mean) / deviation * scale + shift, and behind it y + sin²(alpha y) / alpha."""
    links = Links()
    for mean in [node for node in nodes if node.op_type == "ReduceMean"]:
        apart = next((node for node in links.takers[mean.output[0]] if node.op_type == "Sub"), None)
        if not apart or apart.input[0] != mean.input[0]:
            continue
        takers = {node.op_type: node for node in links.takers[apart.output[0]]}
        if set(takers) != {"Mul", "Div"}:
            continue
        square, even = takers["Mul"], takers["Div"]
        spread = links.next(square, "ReduceMean")
        least = links.next(spread, "Add")
        deviation = links.next(least, "Sqrt")
        epsilon = float(value(other(least, spread.output[0])))
        old, new = [mean, apart, square, even, spread, least, deviation], []
        for scaled in links.takers[even.output[0]]:
            shifted = links.next(scaled, "Add")
            result = shifted.output[0]
            scale, shift = other(scaled, even.output[0]), other(shifted, scaled.output[0])
            old += [scaled, shifted]
            turned = next((node for node in links.takers[result] if node.op_type == "Mul"), None)
            wave = turned and links.next(turned, "Sin")
            if not wave:
                new += [flat(scale), flat(shift)]
                ends = [mean.input[0], f"{scale}_flat", f"{shift}_flat"]
                new.append(make_node("InstanceNormalization", ends, [result], epsilon=epsilon))
                continue
            power = links.next(wave, "Pow")
            smaller = links.next(power, "Mul")
            whole = links.next(smaller, "Add")
            alpha, inverse = other(turned, result), other(smaller, power.output[0])
            assert np.allclose(value(alpha) * value(inverse), 1, atol=1e-3)
            old += [turned, wave, power, smaller, whole]
            a, b, y, sine, squared, sum = (f"{result}_{letter}" for letter in "abyswt")
            new += [make_node("Mul", [scale, alpha], [a]), make_node("Mul", [shift, alpha], [b]), flat(a), flat(b)]
            new += [
                make_node("InstanceNormalization", [mean.input[0], f"{a}_flat", f"{b}_flat"], [y], epsilon=epsilon),
                make_node("Sin", [y], [sine]),
                make_node("Mul", [sine, sine], [squared]),
                make_node("Add", [y, squared], [sum]),
                make_node("Mul", [sum, inverse], [whole.output[0]]),
            ]
        exchange(old, new)


def quicken_spectrum():
    links = Links()
    transform = next(node for node in nodes if node.op_type == "STFT")
    order = links.next(transform, "Transpose")
    parts = sorted(links.takers[order.output[0]], key=lambda node: int(value(node.input[1])))
    wide = links.maker[transform.input[0]]  # it only takes a dimension away
    window = value(transform.input[2]).astype(np.float64)
    angle = 2 * np.pi * np.outer(np.arange(len(window) // 2 + 1), np.arange(len(window))) / len(window)
    real, imaginary = np.cos(angle) * window, -np.sin(angle) * window
    # Both ends have no imaginary part, but the phase that the network has learnt with needs its sign.
    imaginary[0], imaginary[-1] = -1e-6 * real[0], 1e-6 * real[-1]
    waves = constant("waves", np.concatenate([real, imaginary])[:, None].astype(np.float32))
    step = int(value(transform.input[1]))
    exchange(
        [transform, order, *parts],
        [
            make_node("Conv", [wide.input[0], waves], ["spectrum"], strides=[step]),
            make_node("Split", ["spectrum"], [part.output[0] for part in parts], axis=1, num_outputs=2),
        ],
    )


def quicken_convolutions():
    """Those of 128 and 256 channels, which run over thousands of samples."""
    links = Links()
    for node in [node for node in nodes if node.op_type == "ConvInteger"]:
        settings = {one.name: get_attribute_value(one) for one in node.attribute}
        samples, weights, zero, weights_zero = node.input
        outward, inward, length = constants[weights].dims
        [apart], [step], [edge, _] = settings["dilations"], settings["strides"], settings["pads"]
        if inward not in (128, 256) or outward < 128 or step != 1 or 2 * edge != apart * (length - 1):
            continue

        old, bias = [node], []
        biased = links.next(node, "Add")
        if biased:
            reshaped = links.maker[other(biased, node.output[0])]
            whole = links.maker[links.maker[reshaped.input[0]].input[0]]
            bias = [links.maker[whole.input[0]].input[0]]
        cast = links.next(biased or node, "Cast")
        scaled = links.next(cast, "Mul")
        scales = links.maker[other(scaled, cast.output[0])]
        [weights_scale] = [name for name in scales.input if name in constants]
        result = scaled.output[0]
        old += [one for one in (biased, cast, scaled) if one]
        if all(taker.op_type == "InstanceNormalization" for taker in links.takers[result]):
            bias = []

        turn_weights(weights)
        own = node.output[0]
        new = []
        rows = f"{samples}_rows"
        if not any(rows in one.output for one in nodes):
            new.append(make_node("Transpose", [samples], [f"{samples}_turned"], perm=[0, 2, 1]))
            new.append(make_node("Squeeze", [f"{samples}_turned", constant("first", np.int64([0]))], [rows]))
        if length > 1:
            # Beside each sample its neighbours, as the convolution looks at them.
            pads = constant(f"pads_{edge}", np.int64([edge, 0, edge, 0]))
            places = constant(f"places_{length}_{apart}", np.arange(length, dtype=np.int64)[None] * apart)
            none = constant("none", np.int64(0))
            wide = constant(f"wide_{length * inward}", np.int64([-1, length * inward]))
            [padded, shape, count, each, column, near, found, row] = [f"{own}_{number}" for number in range(8)]
            new += [
                make_node("Pad", [rows, pads, zero], [padded]),
                make_node("Shape", [rows], [shape]),
                make_node("Gather", [shape, none], [count]),
                make_node("Range", [none, count, constant("one", np.int64(1))], [each]),
                make_node("Unsqueeze", [each, constant("second", np.int64([1]))], [column]),
                make_node("Add", [column, places], [near]),
                make_node("Gather", [padded, near], [found], axis=0),
                make_node("Reshape", [found, wide], [row]),
            ]
            rows = row
        turned_zero = constant(f"{own}_zero", np.int8(int(value(weights_zero)) - 128))
        ends = [rows, weights, other(scales, weights_scale), weights_scale, zero, turned_zero, *bias]
        new += [
            make_node("MatMulIntegerToFloat", ends, [f"{own}_made"], domain="com.microsoft"),
            make_node("Transpose", [f"{own}_made"], [f"{own}_back"], perm=[1, 0]),
            make_node("Unsqueeze", [f"{own}_back", constant("first", np.int64([0]))], [result]),
        ]
        exchange(old, new)


def turn_weights(name):
    """From [out, in, place] and 0 to 255 to [place and in, out] and -128 to 127."""
    array = (value(name).astype(np.int16) - 128).astype(np.int8).transpose(2, 1, 0)
    array = np.ascontiguousarray(array.reshape(-1, array.shape[2]))
    tensor = constants[name]
    path, offset, length = where(tensor)
    assert array.nbytes == length
    with open(path, "r+b") as file:
        file.seek(offset)
        file.write(array.tobytes())
    tensor.data_type = TensorProto.INT8
    tensor.dims[:] = array.shape


quicken_norms()
quicken_spectrum()
quicken_convolutions()

# Each node as late as what it serves allows: so few values as possible wait in memory at the same time.
made_by = {name: node for node in nodes for name in node.output}
wanted, sorted_nodes, path = set(), [], [output.name for output in graph.output]
while path:
    maker = made_by.get(path[-1])
    missing = [name for name in (maker.input if maker else []) if name not in wanted]
    if missing:
        path.append(missing[0])
        continue
    if path[-1] not in wanted and maker:
        sorted_nodes.append(maker)
        wanted.update(maker.output)
    wanted.add(path.pop())
del graph.node[:], graph.initializer[:]
graph.node.extend(sorted_nodes)
graph.initializer.extend(tensor for name, tensor in constants.items() if name in wanted)
(folder / "model.onnx").write_bytes(model.SerializeToString())
sums = {path.name: hashlib.sha256(path.read_bytes()).hexdigest() for path in sorted(folder.glob("model.*"))}
(folder / "checksums.json").write_text(json.dumps({"model.onnx": sums.pop("model.onnx"), **sums}, indent=2) + "\n")
