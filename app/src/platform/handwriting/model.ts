import { habitReader, readHabits } from "./habits";
import type { Layer } from "./network";

export type Model = {
  /** What the network's outputs stand for; one more output stands for "no new letter". */
  letters: string;
  layers: Layer[];
  habit: ReturnType<typeof habitReader>;
};

type Header = { letters: string; layers: Omit<Layer, "weights" | "bias">[]; contexts: number; chanceStep: number };

/**
 * The file: "INK2", the length of a JSON header, the header; for each layer scales, biases and 8-bit weights; the
 * followers of each context and their chances. scripts/handwriting/export.py writes it.
 */
export function readModel(file: ArrayBuffer): Model {
  const view = new DataView(file);
  if (file.byteLength < 8 || view.getUint32(0) !== 0x494e4b32) throw new Error("This is no handwriting model");
  let at = 8 + view.getUint32(4, true);
  const header = JSON.parse(new TextDecoder().decode(new Uint8Array(file, 8, at - 8))) as Header;
  function take<T>(count: number, bytes: number, read: (at: number) => T) {
    const values = Array.from({ length: count }, (_, i) => read(at + bytes * i));
    at += count * bytes;
    return values;
  }
  const floats = (count: number) => Float32Array.from(take(count, 4, (place) => view.getFloat32(place, true)));

  const layers = header.layers.map((layer): Layer => {
    const [scales, bias] = [floats(layer.outputs), floats(layer.outputs)];
    const each = layer.size[0] * layer.size[1] * (layer.single ? 1 : layer.inputs);
    const bytes = new Int8Array(file, at, each * layer.outputs);
    at += bytes.length;
    const weights = new Float32Array(bytes.length);
    for (let i = 0; i < bytes.length; i++) weights[i] = bytes[i]! * scales[Math.floor(i / each)]!;
    return { ...layer, bias, weights };
  });
  const followers = Uint32Array.from(take(header.contexts, 4, (place) => view.getUint32(place, true)));
  const chances = Float32Array.from(new Uint8Array(file, at), (byte) => -byte * header.chanceStep);
  return { letters: header.letters, layers, habit: habitReader(readHabits(followers, chances)) };
}
