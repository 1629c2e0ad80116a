import { expect, test } from "vitest";
import { derivationTree, extensionTree, rootsOf, rootTree, type TreeNode } from "./wordTrees";

/** "act(actor react)" */
const drawn = (nodes: TreeNode[]): string =>
  nodes.map(({ label, children }) => label + (children.length ? `(${drawn(children)})` : "")).join(" ");
const deep = (levels: number): object => ({ word: `w${levels}`, list: levels ? [deep(levels - 1)] : [] });

test.each([
  [
    "a group without a word goes, the others stay",
    rootTree({
      root_tree: [
        { root: "tele", words: [{ word: " " }] },
        { root: "scope", words: [{ word: "scope" }] },
      ],
    }),
    "scope(scope)",
  ],
  [
    "a tree that arrives as text",
    rootTree('{"main":"act","root_tree":[{"root":"act","words":[{"word":"actor"}]}]}'),
    "act(act(actor))",
  ],
  ["a tree without groups", rootTree({ main: "act", root_tree: [] }), ""],
  ["a tree that names the headword alone", derivationTree({ word: "act", list: [{ word: "Act" }] }), ""],
  [
    "a nameless node that leads to a word",
    derivationTree({ word: "act", list: [{ word: " ", list: [{ word: "actor" }] }, { word: "" }] }),
    "act((actor))",
  ],
  ["no more than three levels under the root", derivationTree(deep(6)), "w6(w5(w4(w3)))"],
  [
    "headings of the extension tree",
    extensionTree({
      word: "big",
      children: [
        { p: "adj", c: "大的", children: [{ i: "huge" }] },
        { c: "空", children: [{ i: " " }] },
      ],
    }),
    "big(adj.-形容词(huge))",
  ],
  ["half a text", extensionTree("{"), ""],
])("%s", (_, tree, names) => expect(drawn(tree)).toBe(names));

test.each([
  ['{"prefix":{"detail":"tele","explain":"远"},"stem":{"detail":"scope","explain":"看"}}', ["tele", "scope"]],
  ['{"prefix":{"detail":""},"stem":{"detail":"scope"}}', ["scope"]],
  ["", []],
])("the roots of %s", (cigen, parts) => expect(rootsOf(cigen).parts.map(({ detail }) => detail)).toEqual(parts));
