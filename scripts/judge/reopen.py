"""
Takes the network that the app has out of its folder, so that it can go on learning: its weights, its pieces, and a base.

    python reopen.py --work … --model server/src/providers/judge/model
"""

import json
import shutil
from pathlib import Path

import numpy as np
import onnx
import torch
from onnx import numpy_helper

from network import Network
from settings import settings
from unpack import vocabulary


def weights_of(model):
    """Their names and order are those of `export.py`. What has 8 bits there comes with its scales behind it."""
    values = iter([numpy_helper.to_array(value) for value in model.graph.initializer])
    floats = (value for value in values if value.dtype in (np.int8, np.float32) and value.size > 1)
    take = lambda: torch.from_numpy(next(floats).astype(np.float32))
    packed = lambda: take() * take()
    found = {"words": packed(), "places": take(), "norm.weight": take(), "norm.bias": take()}
    layers = sum(node.op_type == "Softmax" for node in model.graph.node)
    for layer in range(layers):
        name = f"layers.{layer}."
        for dense in ["look", "mix", "widen", "narrow"]:
            found |= {f"{name}{dense}.weight": packed().T.contiguous(), f"{name}{dense}.bias": take()}
            if dense == "look":
                found[f"{name}lean"] = take()
            if dense in ("mix", "narrow"):
                found |= {f"{name}{dense}_norm.weight": take(), f"{name}{dense}_norm.bias": take()}
    heads = [(take().T, take()), (take().T, take())]
    return found, {f"told.{name}": torch.cat(parts) for name, parts in zip(["weight", "bias"], zip(*heads))}


def main():
    args = settings(model=None)
    folder = Path(args.model)
    model = onnx.load_from_string(b"".join(part.read_bytes() for part in sorted(folder.glob("judge.onnx.*"))))
    contents = json.loads((folder / "contents.json").read_text("utf8"))
    weights, told = weights_of(model)
    epsilon = next(attribute.f for node in model.graph.node if node.op_type == "LayerNormalization"
                   for attribute in node.attribute if attribute.name == "epsilon")
    base = {"weights": weights, "heads": len(weights["layers.0.lean"]), "epsilon": epsilon, "apart": contents["apart"]}
    torch.save(base, args.work / "base.pt")
    network = Network(base, len(contents["forms"]), len(contents["entries"]))
    network.load_state_dict({**weights, **told})
    torch.save({"weights": network.state_dict(), "made": network.made}, args.work / "shipped.pt")
    shutil.copy(folder / "pieces.json", args.work / "pieces.json")
    pieces = json.loads((folder / "pieces.json").read_text("utf8"))["pieces"]
    (args.work / "pieces.model").write_bytes(vocabulary([(text.encode(), score) for text, score in pieces[3:]]))
    print(f"{sum(value.numel() for value in network.parameters()) / 1e6:.1f} million weights")


if __name__ == "__main__":
    main()
