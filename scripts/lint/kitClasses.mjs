// Whoever reads `class="card"` should know what it looks like. A component may place a part of the kit (".row .icon") and
// add to it by a class of its own (class="card month"), but not style the kit's name anew.
import { readFileSync } from "node:fs";
import stylelint from "stylelint";

const ruleName = "velmo/kit-classes";
const kit = readFileSync(new URL("../../app/src/ui/kit.css", import.meta.url), "utf8").replace(/\/\*.*?\*\//gs, "");
/** Names that stand by themselves; ".button.small" makes none of "small". */
const kitClasses = new Set([...kit.matchAll(/(?:^|[\s,>+~(])\.([a-z][\w-]*)(?=[^{}]*\{)/g)].map(([, name]) => name));

export default stylelint.createPlugin(ruleName, (isOn) => (root, result) => {
  if (!isOn) return;
  root.walkRules((rule) => {
    for (const selector of rule.selectors) {
      const alone = selector.replace(/\([^)]*\)/g, "").trim();
      const isPlaced = /[\s>+~]/.test(alone);
      const names = [...alone.matchAll(/\.([a-z][\w-]*)/g)].map(([, name]) => name);
      if (isPlaced || !names.length || !names.every((name) => kitClasses.has(name))) continue;
      stylelint.utils.report({
        ruleName,
        result,
        node: rule,
        word: `.${names[0]}`,
        message: `".${names[0]}" is the kit's: give the element a class of its own beside it, and style that`,
      });
    }
  });
});
