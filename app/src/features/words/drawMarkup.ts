import { h, type VNodeChild } from "vue";
import { chineseText } from "../../core/displayScript";

type Drawing = {
  /** Elements that keep their form; of all others only the text stays. */
  allowed: ReadonlySet<string>;
  /** Draws a piece of text; by default it stands as it is. */
  text?: (text: string) => VNodeChild;
  /** Comes at the end of an element. */
  end?: (element: Element) => VNodeChild;
};

const verbatim = new Set(["A", "CODE", "PRE"]);
const silent = new Set(["SCRIPT", "STYLE", "TEMPLATE"]);

/** Marked-up text as elements of our own: nothing of it but names on the list ever reaches the page, no attribute and no handler. */
export function drawMarkup(html: string, { allowed, text = chineseText, end }: Drawing): VNodeChild[] {
  const draw = (node: Node, drawText: typeof text): VNodeChild => {
    if (node.nodeType === Node.TEXT_NODE) return drawText(node.textContent ?? "");
    if (!(node instanceof Element) || silent.has(node.nodeName)) return undefined;
    const inside = [...node.childNodes].map((child) =>
      draw(child, verbatim.has(node.nodeName) ? chineseText : drawText),
    );
    if (end) inside.push(end(node));
    return allowed.has(node.nodeName) ? h(node.nodeName.toLowerCase(), inside) : inside;
  };
  return [...new DOMParser().parseFromString(html, "text/html").body.childNodes].map((node) => draw(node, text));
}
