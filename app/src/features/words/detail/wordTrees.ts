import { getPartOfSpeechName } from "../../../study/grammarLabels";
import { parseJsonList, parseJsonValue } from "../../../core/json";
import { isRecord } from "../../../study/readWord";

/** A word, or a heading over words, as the trees draw it. */
export type TreeNode = {
  label: string;
  lines: string[];
  /** What a tap looks up; a heading has nothing. */
  lookUp?: string;
  active: boolean;
  /** Starts unfolded. */
  open: boolean;
  children: TreeNode[];
};

type Raw = Record<string, unknown>;
const textOf = (value: unknown) => (typeof value === "string" ? value.trim() : "");
const lines = (...values: unknown[]) => values.map(textOf).filter(Boolean);

/** Below the root; more wouldn't fit on a phone. */
const levelsShown = 3;

/** Draws what lies under a node, and leaves out whatever names nothing and leads to nothing. */
function grow(
  list: unknown,
  childrenOf: string,
  draw: (raw: Raw, children: TreeNode[], level: number) => TreeNode,
  level = 1,
): TreeNode[] {
  if (level > levelsShown) return [];
  return parseJsonList(list)
    .filter(isRecord)
    .map((raw) => draw(raw, grow(raw[childrenOf], childrenOf, draw, level + 1), level))
    .filter((node) => node.lookUp || node.children.length > 0);
}

/** A tree that names no other word tells nothing. */
function worthShowing(root: TreeNode) {
  const headword = root.label.toLowerCase();
  const names = (node: TreeNode): boolean =>
    (node.lookUp !== undefined && node.lookUp.toLowerCase() !== headword) || node.children.some(names);
  return root.children.some(names) ? [root] : [];
}

/** Words that share a root, one group for each root. */
export function rootTree(value: unknown): TreeNode[] {
  const tree = parseJsonValue(value);
  if (!isRecord(tree)) return [];
  const groups = grow(tree.root_tree, "words", (raw, children, level) => ({
    label: textOf(level === 1 ? raw.root : raw.word),
    lines: lines(raw.meaning),
    lookUp: level === 1 ? undefined : textOf(raw.word),
    active: raw.active === true,
    open: true,
    children,
  }));
  const main = textOf(tree.main);
  return main && groups.length ? [{ label: main, lines: [], active: true, open: true, children: groups }] : groups;
}

/** Words that are made from the same root, each under the one that it comes from. */
export function derivationTree(value: unknown): TreeNode[] {
  const tree = parseJsonValue(value);
  if (!isRecord(tree)) return [];
  const draw = (raw: Raw, children: TreeNode[]): TreeNode => ({
    label: textOf(raw.word),
    lines: lines(raw.split, raw.meaning),
    lookUp: textOf(raw.word) || undefined,
    active: raw.active === true,
    open: true,
    children,
  });
  return worthShowing(draw(tree, grow(tree.list, "list", draw)));
}

/** Words that come to mind with this one, under headings that unfold. */
export function extensionTree(value: unknown): TreeNode[] {
  const tree = parseJsonValue(value);
  if (!isRecord(tree)) return [];
  const children = grow(tree.children, "children", (raw, under) => {
    const word = textOf(raw.i);
    if (!under.length)
      return {
        label: word,
        lines: lines(raw.cn, raw.en),
        lookUp: word || undefined,
        active: raw.active === true,
        open: false,
        children: [],
      };
    const kind = textOf(raw.p);
    const [label = "", ...rest] = lines(kind && `${kind}.-${getPartOfSpeechName(`${kind}.`)}`, raw.c, raw.d);
    return { label, lines: rest, active: raw.active === true, open: false, children: under };
  });
  const label = textOf(tree.word) || textOf(tree.i);
  return worthShowing({ label: label || "词义拓展", lines: ["从词性和释义展开"], active: false, open: true, children });
}

/** `place`: 0 stands before the stem, 1 is the stem, 2 stands behind it. */
export type Morpheme = { place: 0 | 1 | 2; detail: string; explain: string };

/** "tele" (far) and "scope" (to look). */
export function rootsOf(value: unknown) {
  const record = parseJsonValue(value);
  const { prefix, stem, suffix, explain } = isRecord(record) ? record : {};
  const parts = [prefix, stem, suffix].flatMap((part, place): Morpheme[] => {
    const detail = isRecord(part) ? textOf(part.detail) : "";
    return detail ? [{ place: place as Morpheme["place"], detail, explain: textOf((part as Raw).explain) }] : [];
  });
  return { parts, explain: textOf(explain) };
}
