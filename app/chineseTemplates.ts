import {
  createCompoundExpression,
  createSimpleExpression,
  NodeTypes,
  type ExpressionNode,
  type NodeTransform,
  type SimpleExpressionNode,
} from "@vue/compiler-dom";

/**
 * Passes every text of the templates through the display script, so that pages hold plain simplified Chinese and
 * nobody has to remember the rest. Vue's own transforms have run on a node when it comes here: its expressions are
 * compiled, and what is added must be too.
 */
export const chineseTemplates: NodeTransform = (node, context) => {
  if (node.type === NodeTypes.TEXT) {
    if (hasChinese(node.content))
      context.replaceNode({
        type: NodeTypes.INTERPOLATION,
        content: converted(JSON.stringify(node.content)),
        loc: node.loc,
      });
  } else if (node.type === NodeTypes.INTERPOLATION) {
    node.content = converted(node.content);
  } else if (node.type === NodeTypes.ELEMENT) {
    // Our own components convert what they show in their templates, except for what only passes through them to their
    // element; `<component>` is mostly a button or a plain box.
    const native = node.tagType === 0 || node.tag === "component";
    const isText = (name: string) => textAttributes.has(name) && (native || name.startsWith("aria-"));
    node.props = node.props.map((prop) => {
      if (prop.type === NodeTypes.ATTRIBUTE) {
        if (!prop.value || !hasChinese(prop.value.content) || !isText(prop.name)) return prop;
        const arg = createSimpleExpression(prop.name, true, prop.nameLoc, 3);
        return {
          type: NodeTypes.DIRECTIVE,
          name: "bind",
          exp: converted(JSON.stringify(prop.value.content)),
          arg,
          modifiers: [],
          loc: prop.loc,
        };
      }
      if (!prop.exp) return prop;
      const name =
        prop.name === "bind" && prop.arg?.type === NodeTypes.SIMPLE_EXPRESSION ? prop.arg.content : `v-${prop.name}`;
      if (name === "v-html") prop.exp = converted(prop.exp, "$chineseHtml");
      else if (name === "v-text" || isText(name)) prop.exp = converted(prop.exp);
      return prop;
    });
  }
};

const textAttributes = new Set([
  "title",
  "alt",
  "placeholder",
  "aria-label",
  "aria-description",
  "aria-valuetext",
  "aria-roledescription",
]);
const hasChinese = (text: string) => /[\u3400-\u9fff]/.test(text);

/** Never constant in Vue's eyes, or the first script that was shown would stay. */
function converted(value: string | ExpressionNode, method = "$chineseText") {
  return createCompoundExpression([
    createSimpleExpression(`_ctx.${method}`, false),
    "(",
    value as SimpleExpressionNode,
    ")",
  ]);
}
