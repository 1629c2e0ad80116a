import type { PhotoSceneObject } from "@velmo/protocol";

export const labelModes = [
  { value: "english", label: "单词" },
  { value: "phonetic", label: "音标" },
  { value: "bilingual", label: "翻译" },
  { value: "hidden", label: "隐藏" },
] as const;
export type LabelMode = (typeof labelModes)[number]["value"];

export function labelLines({ word, trans, us, uk }: PhotoSceneObject, mode: LabelMode, prefersUS: boolean) {
  if (mode === "hidden") return [];
  const sound = prefersUS ? us || uk : uk || us;
  return [word, mode === "phonetic" && sound && `/ ${sound} /`, mode === "bilingual" && trans].filter(
    (line): line is string => Boolean(line),
  );
}

type Size = { width: number; height: number };
/** In fractions of the photo. */
export type LabelBox = Size & { left: number; top: number };
type Point = { x: number; y: number };
export type LabelPlacement = {
  label: PhotoSceneObject;
  box: LabelBox;
  /** From a label that stands beside its thing to the thing itself: who doesn't know the word learns it so. */
  thread?: { from: Point; to: Point };
};

/** The photo as large as it fits. */
export function fitPhotoFrame(photo: Size, room: Size): Size {
  const scale = Math.min(room.width / photo.width, room.height / photo.height);
  return scale > 0 && scale < Infinity
    ? { width: photo.width * scale, height: photo.height * scale }
    : { width: 0, height: 0 };
}

/** What the letters of a label measure, in points. */
export const labelType = (frame: Size) => Math.min(16, Math.max(10, frame.width / 36));

const between = (value: number, least: number, most: number) => Math.max(least, Math.min(most, value));
const edge = 0.015;
const gapPoints = 5;

/** As large as the largest of what it may show, so that labels keep their places when she changes it. */
function sizeOf({ word, trans, us, uk }: PhotoSceneObject, frame: Size, isSmall: boolean): Size {
  const type = labelType(frame);
  const second = Math.max(12, type * 1.12);
  const most = 0.46 * frame.width;
  const wordWidth = word.length * type * 1.38 * 0.64;
  const rest = isSmall ? 0 : Math.max(trans.length * second, (us || uk).length * second * 0.56 + 20);
  const lines = Math.ceil(wordWidth / (most - 14));
  const height = lines * type * 1.66 + 9 + (isSmall ? 0 : second * 1.3);
  return {
    width: between(Math.max(wordWidth, rest) + 14, 44, most) / frame.width,
    height: Math.max(height, 26) / frame.height,
  };
}

/** Where a label steps to when its place is taken, in its own widths and heights. */
const aside = [
  [0, 0],
  [0, -1],
  [0, 1],
  [-1, 0],
  [1, 0],
  [-1, -1],
  [1, -1],
  [-1, 1],
  [1, 1],
] as const;
const steps = 24;

/**
 * Each label by its thing, none on another, none beyond the edge. Where there is no room, all of them become small;
 * those that still find no place stand `beside` the photo.
 */
export function layoutPhotoLabels(objects: readonly PhotoSceneObject[], frame: Size) {
  if (!frame.width) return { placed: [], beside: [] };
  const whole = place(objects, frame, false);
  return whole.beside.length ? place(objects, frame, true) : whole;
}

function place(objects: readonly PhotoSceneObject[], frame: Size, isSmall: boolean) {
  const [gapX, gapY] = [gapPoints / frame.width, gapPoints / frame.height];
  const placed: LabelPlacement[] = [];
  const beside: PhotoSceneObject[] = [];
  const isFree = ({ left, top, width, height }: LabelBox) =>
    placed.every(
      ({ box: other }) =>
        left >= other.left + other.width + gapX ||
        other.left >= left + width + gapX ||
        top >= other.top + other.height + gapY ||
        other.top >= top + height + gapY,
    );
  for (const thing of objects) {
    const size = sizeOf(thing, frame, isSmall);
    const at = (left: number, top: number): LabelBox => ({
      ...size,
      left: between(left, edge, 1 - edge - size.width),
      top: between(top, edge, 1 - edge - size.height),
    });
    const above = thing.y - size.height - gapY;
    const first = at(thing.x + thing.width / 2 - size.width / 2, above >= edge ? above : thing.y + thing.height + gapY);
    const around = aside.map(([right, down]) =>
      at(first.left + right * (size.width + gapX), first.top + down * (size.height + gapY)),
    );
    const awayFrom = (box: LabelBox) =>
      Math.hypot((box.left - first.left) * frame.width, (box.top - first.top) * frame.height);
    const others = Array.from({ length: (steps + 1) ** 2 }, (_, cell) =>
      at((cell % (steps + 1)) / steps, Math.floor(cell / (steps + 1)) / steps),
    ).sort((a, b) => awayFrom(a) - awayFrom(b));
    // Where all have become small, there is no room to waste between them.
    const box = [...(isSmall ? [first] : around), ...others].find(isFree);
    if (box) placed.push({ label: thing, box, thread: threadOf(box, thing, frame) });
    else beside.push(thing);
  }
  return { placed, beside };
}

function threadOf(label: LabelBox, thing: PhotoSceneObject, frame: Size) {
  const gap = (from: number, size: number, other: number, otherSize: number) =>
    Math.max(0, other - (from + size), from - (other + otherSize));
  const away = Math.hypot(
    gap(label.left, label.width, thing.x, thing.width) * frame.width,
    gap(label.top, label.height, thing.y, thing.height) * frame.height,
  );
  if (!away) return undefined;
  const inside = (middle: number, start: number, size: number) =>
    between(middle, start + size / 4, start + size * 0.75);
  const to = {
    x: inside(label.left + label.width / 2, thing.x, thing.width),
    y: inside(label.top + label.height / 2, thing.y, thing.height),
  };
  const from = {
    x: between(to.x, label.left, label.left + label.width),
    y: between(to.y, label.top, label.top + label.height),
  };
  return { from, to };
}
