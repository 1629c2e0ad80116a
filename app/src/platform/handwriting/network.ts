import type { Grid } from "./picture";

/** One step of the network: a filter that runs over the picture. */
export type Layer = {
  inputs: number;
  outputs: number;
  /** Rows and columns of the filter, its steps, and the empty border around the input. */
  size: [number, number];
  step: [number, number];
  border: [number, number];
  /** One filter for each channel by itself, instead of filters over all channels. */
  single: boolean;
  /** Adds the output of the layer this many places before. */
  add: number;
  /** Cuts off what is below zero. */
  cut: boolean;
  weights: Float32Array;
  bias: Float32Array;
};

/** For each step along the line, the logarithms of the chances of all letters; the last one means "no new letter". */
export function look(layers: readonly Layer[], picture: Grid): Float32Array[] {
  const grids = [picture];
  for (const layer of layers) {
    const output = (layer.single ? filterEach : filterAll)(grids.at(-1)!, layer);
    const added = layer.add > 0 ? grids.at(-layer.add)!.data : undefined;
    const { data } = output;
    for (let i = 0; i < data.length; i++) {
      const value = data[i]! + (added ? added[i]! : 0);
      data[i] = layer.cut && value < 0 ? 0 : value;
    }
    grids.push(output);
  }
  const { width, channels, data } = grids.at(-1)!;
  return Array.from({ length: width }, (_, x) => {
    const row = data.subarray(x * channels, (x + 1) * channels);
    const highest = Math.max(...row);
    const all = highest + Math.log(row.reduce((sum, value) => sum + Math.exp(value - highest), 0));
    return row.map((value) => value - all);
  });
}

const outputSize = (input: Grid, { size, step, border }: Layer) => ({
  height: Math.floor((input.height + 2 * border[0] - size[0]) / step[0]) + 1,
  width: Math.floor((input.width + 2 * border[1] - size[1]) / step[1]) + 1,
});

/** Takes four places and two filters at a time: each weight is fetched once for four, each value once for two. */
function filterAll(input: Grid, layer: Layer): Grid {
  const { height, width } = outputSize(input, layer);
  const {
    size: [rows, columns],
    step,
    border,
    inputs,
    outputs,
    weights,
    bias,
  } = layer;
  const length = rows * columns * inputs;
  const places = height * width;
  const patches = new Float32Array(4 * length);
  const data = new Float32Array((places + 3) * outputs); // room for the last four, of which some may not exist
  for (let place = 0; place < places; place += 4) {
    patches.fill(0);
    for (let i = 0; i < Math.min(4, places - place); i++) {
      const top = Math.floor((place + i) / width) * step[0] - border[0];
      const left = ((place + i) % width) * step[1] - border[1];
      const from = Math.max(0, left);
      const to = Math.min(input.width, left + columns);
      if (from >= to) continue;
      for (let row = 0; row < rows; row++) {
        const y = top + row;
        if (y < 0 || y >= input.height) continue;
        patches.set(
          input.data.subarray((y * input.width + from) * inputs, (y * input.width + to) * inputs),
          i * length + (row * columns + from - left) * inputs,
        );
      }
    }
    for (let one = 0; one < outputs; one += 2) {
      const other = one + 1 < outputs ? one + 1 : one;
      const u = one * length;
      const v = other * length;
      let a0 = bias[one]!;
      let a1 = a0;
      let a2 = a0;
      let a3 = a0;
      let b0 = bias[other]!;
      let b1 = b0;
      let b2 = b0;
      let b3 = b0;
      for (let i = 0; i < length; i++) {
        const a = weights[u + i]!;
        const b = weights[v + i]!;
        const p0 = patches[i]!;
        const p1 = patches[i + length]!;
        const p2 = patches[i + 2 * length]!;
        const p3 = patches[i + 3 * length]!;
        a0 += a * p0;
        a1 += a * p1;
        a2 += a * p2;
        a3 += a * p3;
        b0 += b * p0;
        b1 += b * p1;
        b2 += b * p2;
        b3 += b * p3;
      }
      const at = place * outputs + one;
      const next = at + other - one;
      data[at] = a0;
      data[at + outputs] = a1;
      data[at + 2 * outputs] = a2;
      data[at + 3 * outputs] = a3;
      data[next] = b0;
      data[next + outputs] = b1;
      data[next + 2 * outputs] = b2;
      data[next + 3 * outputs] = b3;
    }
  }
  return { height, width, channels: outputs, data: data.subarray(0, places * outputs) };
}

/** One filter for each channel, along a grid of one row. */
function filterEach(input: Grid, layer: Layer): Grid {
  const { height, width } = outputSize(input, layer);
  const {
    size: [, columns],
    border: [, border],
    outputs,
    weights,
    bias,
  } = layer;
  const data = new Float32Array(height * width * outputs);
  for (let x = 0; x < width; x++) {
    const first = Math.max(0, border - x);
    const end = Math.min(columns, input.width + border - x);
    for (let channel = 0; channel < outputs; channel++) {
      let sum = bias[channel]!;
      for (let i = first; i < end; i++)
        sum += input.data[(x + i - border) * outputs + channel]! * weights[channel * columns + i]!;
      data[x * outputs + channel] = sum;
    }
  }
  return { height, width, channels: outputs, data };
}
