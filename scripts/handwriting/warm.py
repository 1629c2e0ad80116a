"""Begins a training where the weights of an exported model ended.

usage: python3 warm.py GLYPHS.npz ink.bin MODEL.pt
"""
import json, random, struct, sys
import numpy as np, torch, torch.nn as nn
from data import CODE, Hands, Texts, word_list
from model import Net

data = open(sys.argv[2], 'rb').read()
size = struct.unpack('<I', data[4:8])[0]; at = 8 + size
head = json.loads(data[8:at])
net = Net()
pairs = [net.a, net.b, net.c, net.d] + [x for b in net.line for x in (b.deep, b.mix)] + [nn.Sequential(net.out)]
for seq, l in zip(pairs, head['layers']):
    o = l['outputs']; each = l['size'][0] * l['size'][1] * (1 if l['single'] else l['inputs'])
    scale, bias = np.frombuffer(data, '<f4', 2 * o, at).reshape(2, o); at += 8 * o
    w = np.frombuffer(data, np.int8, o * each, at).reshape(o, each) * scale[:, None]; at += o * each
    w = torch.from_numpy(w.reshape(o, *l['size'], -1).transpose(0, 3, 1, 2).astype(np.float32).copy())
    seq[0].weight.data.copy_(w)
    if len(seq) == 1: seq[0].bias.data.copy_(torch.from_numpy(bias.copy())); continue
    bn = seq[1]; bn.running_mean.zero_(); bn.running_var.fill_(1 - bn.eps); bn.weight.data.fill_(1); bn.bias.data.copy_(torch.from_numpy(bias.copy()))

# Batch normalisation forgets what it was; measure it, so that training sees the function that was exported.
hands, texts, rng, seen = Hands(sys.argv[1]), Texts(word_list()), random.Random(3), {}
ws = [texts.sample(rng) for _ in range(512)]
im, width, _ = hands.batch(ws, [hands.pick([CODE[c] for c in w], rng) for w in ws], 5, 1.0)
def note(bn, inputs): seen[bn] = (inputs[0].mean((0, 2, 3)), inputs[0].var((0, 2, 3)))
hooks = [m.register_forward_pre_hook(note) for m in net.modules() if isinstance(m, nn.BatchNorm2d)]
net.eval()
with torch.no_grad(): before = net(torch.from_numpy(im[:, :, :, :int(np.median(width)) // 2 * 2]))
for h in hooks: h.remove()
for bn, (mean, var) in seen.items():
    bn.running_mean.copy_(mean); bn.running_var.copy_(var)
    bn.weight.data.copy_(torch.sqrt(var + bn.eps)); bn.bias.data.add_(mean)
with torch.no_grad(): after = net(torch.from_numpy(im[:, :, :, :int(np.median(width)) // 2 * 2]))
print('differs by', float((before - after).abs().max()))
torch.save({'net': net.state_dict()}, sys.argv[3])
