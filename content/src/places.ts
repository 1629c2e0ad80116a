import { readFileSync } from "node:fs";
import { parse } from "./yaml.ts";
import { contentFolder } from "./manuscript.ts";

const paints = {
  flower: "#f58d80",
  bill: "#ffc14d",
  leaf: "#93d19f",
  lake: "#86d6e8",
  violet: "#c2aaf0",
  paper: "#fffdf7",
};
/** By day a place is pale, at night it is nearly as dark as the page, and what stands in it shines; so do sun and stars. */
const day = { ground: paints.paper, pale: 0.4, deep: 0.7, lit: 0.7 };
const night = { ground: "#241f1c", pale: 0.22, deep: 0.34, lit: 0.75 };

const light = ({ ground, ...shares }: typeof day) =>
  Object.entries(paints)
    .flatMap(([name, paint]) =>
      Object.entries(shares).map(([depth, share]) => `.${name}.${depth}{fill:${mixed(paint, ground, share)}}`),
    )
    .join("");

function mixed(paint: string, ground: string, share: number) {
  const [of, on] = [paint, ground].map((colour) => [1, 3, 5].map((at) => parseInt(colour.slice(at, at + 2), 16)));
  return `rgb(${on!.map((part, at) => Math.round(part + (of![at]! - part) * share)).join(" ")})`;
}

/** For each picture the drawing of where its thing is at home, if it has such a place. */
export function openPlaces() {
  const places = parse(readFileSync(`${contentFolder}places.yaml`, "utf8")) as Record<string, string[]>;
  return new Map(
    Object.entries(places).flatMap(([place, things]) => {
      const file = readFileSync(`${contentFolder}places/${place}.svg`, "utf8");
      const shapes = /<svg[^>]*>(.*)<\/svg>/s.exec(file)![1]!.replaceAll("\n", "");
      return things.map((thing) => [thing, shapes] as const);
    }),
  );
}

const style =
  `<style>.place{display:none}#place:target~.place{display:inline}${light(day)}` +
  `@media(prefers-color-scheme:dark){${light(night)}}</style>`;

/** `PICTURE.svg` stays the thing alone, `PICTURE.svg#place` shows it where it is at home. */
export const atHome = (picture: string, place: string) =>
  picture.replace(
    /<svg[^>]*>/,
    `$&<view id="place" viewBox="-10 -4 52 40"/>${style}` +
      `<clipPath id="edge"><path d="M16-4C35-4 42 0 42 16S35 36 16 36S-10 32-10 16S-3-4 16-4Z"/></clipPath>` +
      `<g class="place" clip-path="url(#edge)">${place}</g>`,
  );
