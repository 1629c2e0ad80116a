/*
 * Checks the pure parts of the photo scenes: where labels are placed, how texts are highlighted
 * and cut into sentences, and how saved records of different ages become scenes. The layout cases
 * use generated things and test geometric rules rather than exact coordinates, so a change of
 * label size need not break them. The text and record cases compare exact results.
 */
import type { PhotoSceneObject } from "@velmo/protocol";
import { expect, test } from "vitest";
import { fitPhotoFrame, layoutPhotoLabels } from "./labels";
import { upgradePhotoSceneRecord } from "./records";
import { buildPassageSentences, chineseHighlights, splitHighlights } from "./sceneText";

const words = ["cup", "washing machine", "remote control", "cat", "traffic light", "book"];
/** Things all over the photo, some on each other. */
const things = (count: number): PhotoSceneObject[] =>
  Array.from({ length: count }, (_, at) => {
    const word = words[at % words.length]!;
    // Multiplying and taking the remainder scatters the things the same way in each run: number 1
    // lands at 0.37, 0.53 and number 3 at 0.31, 0.69. The largest possible x is 0.79 and y 0.89,
    // so with its size added a thing still ends inside the photo.
    const place = { x: ((at * 37) % 80) / 100, y: ((at * 53) % 90) / 100, width: 0.15, height: 0.1 };
    return { word, trans: "一个东西", uk: "ˈtræfɪk laɪt", us: "", colorKey: "other", ...place };
  });

test.each([
  ["one thing on a phone", 1, 343, 457],
  ["twelve", 12, 343, 457],
  ["twenty", 20, 343, 457],
  ["a wide photo", 12, 343, 193],
  ["a wide photo full of things, on the smallest phone", 20, 288, 162],
])("no label lies on another or beyond the edge: %s", (_, count, width, height) => {
  const { placed, beside } = layoutPhotoLabels(things(count), { width, height });
  const boxes = placed.map(({ box }) => box);
  // Each thing is either placed or beside the photo; none may get lost.
  expect(boxes.length + beside.length).toBe(count);
  // Without this limit a layout that puts everything beside the photo would pass the overlap
  // checks.
  expect(beside.length).toBeLessThan(count / 2);
  for (const [at, box] of boxes.entries()) {
    expect(box.left >= 0 && box.top >= 0 && box.left + box.width <= 1 && box.top + box.height <= 1).toBe(true);
    // Comparing with the earlier boxes only is enough to meet each pair once.
    for (const other of boxes.slice(0, at)) {
      const isBeside = box.left >= other.left + other.width || other.left >= box.left + box.width;
      expect(isBeside || box.top >= other.top + other.height || other.top >= box.top + box.height).toBe(true);
    }
  }
});

test("a label stands by its thing, above it where there is room; a second one steps just above the first", () => {
  const thing = { ...things(1)[0]!, x: 0.4, y: 0.5 };
  const frame = { width: 343, height: 457 };
  // The same thing twice forces a collision: the second label finds the first place taken and
  // takes the next one tried, one height and a gap up. The thing's middle is 0.4 + 0.15 / 2 =
  // 0.475, and the gap is 5 points of 457, about 0.011, well below 0.03.
  const [first, second] = layoutPhotoLabels([thing, thing], frame).placed.map(({ box }) => box);
  expect(first!.left + first!.width / 2).toBeCloseTo(0.475);
  expect(0.5 - first!.top - first!.height).toBeLessThan(0.03);
  expect(second!.left).toBe(first!.left);
  expect(first!.top - second!.top - second!.height).toBeLessThan(0.03);
  // At y 0.02 no label fits above, so it goes below the thing, whose lower edge is at 0.02 + 0.1 =
  // 0.12.
  const [atTheTop] = layoutPhotoLabels([{ ...thing, y: 0.02 }], frame).placed;
  expect(atTheTop!.box.top).toBeGreaterThan(0.12);
  // A room that has no size yet must give an empty frame.
  expect(fitPhotoFrame({ width: 3, height: 4 }, { width: 0, height: 0 })).toEqual({ width: 0, height: 0 });
});

test("the longer of two terms stands out, in both languages", () => {
  expect(splitHighlights("a cup of tea", ["cup", "cup of tea"])).toEqual([
    { text: "a ", highlight: false },
    { text: "cup of tea", highlight: true },
  ]);
  const told = {
    en: "A cat!",
    zh: "一只小猫！",
    highlights: ["cat", "dog"],
    highlightPairs: [{ en: "cat", zh: "小猫" }],
  };
  expect(chineseHighlights(told, [])).toEqual(["小猫"]);
});

test.each([
  [
    "a title or a number ends no sentence",
    "Mr. Lee has 3.5 dollars. He is glad.",
    "李先生有3.5元。他很高兴。",
    ["李先生有3.5元。", "他很高兴。"],
  ],
  ["what is left stands with the last one", "One. Two.", "一。二。三。", ["一。", "二。三。"]],
  ["a missing one is empty", "One. Two.", "一。", ["一。", ""]],
])("%s", (_, en, zh, chinese) => {
  const sentences = buildPassageSentences({ en, zh, highlights: [], highlightPairs: [] }, []);
  expect(sentences.map((one) => one.zh)).toEqual(chinese);
});

const cup = { word: "cup", trans: "杯子", desc: "A cup." };
// The version may come beside the record or from inside it, as a number or as text; from 3 on the
// record is a full scene. `cup` has a `desc` but no `descTrans`, so its passage stays null.
test.each([
  ["a scene by its number as text", "3", '{"sceneTitle":"书桌"}', "scene", "书桌", undefined],
  ["a scene by what its record says", undefined, '{"schemaVersion":3,"sceneTitle":"书桌"}', "scene", "书桌", undefined],
  ["one word, told about in one language only", 2, cup, "legacy", "cup", "PARTIAL"],
  ["nothing that can be read", undefined, "{", "legacy", "历史识图", "ERROR"],
])("a saved photo is %s", (_, schemaVersion, detail, recordType, sceneTitle, status) => {
  const scene = upgradePhotoSceneRecord({ id: 4, pic: "", schemaVersion, detail });
  expect(scene).toMatchObject({ savedId: 4, recordType, sceneTitle });
  expect(scene.status).toBe(status);
  if (recordType === "legacy")
    expect([scene.objects.length, scene.passage]).toEqual([status === "ERROR" ? 0 : 1, null]);
});
