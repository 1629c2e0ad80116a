import { h, type FunctionalComponent } from "vue";

/**
 * What stands on a tool: the text of one of `art/pet/tools`, as part of this page. Drawings that are images make a phone open
 * a document for each, while she waits for Zolu.
 */
const ToolPicture: FunctionalComponent<{ drawing: string }> = ({ drawing }) => {
  const [start, end] = [drawing.indexOf(">") + 1, drawing.lastIndexOf("</svg>")];
  return h("svg", {
    viewBox: "0 0 96 96",
    fill: "none",
    "stroke-linecap": "round",
    "stroke-linejoin": "round",
    "aria-hidden": true,
    innerHTML: drawing.slice(start, end),
  });
};
ToolPicture.props = ["drawing"];
export default ToolPicture;
