/*
 * Checks the choice of script by language, then draws one template in simplified, traditional and
 * again simplified characters. `drawn` compiles with the `chineseTemplates` step and renders to a
 * string, while `chooseDisplayScript` switches state that the whole module shares, so the order of
 * the steps matters.
 */
import { compile } from "@vue/compiler-dom";
import * as Vue from "vue";
import { expect, test, vi } from "vitest";
import { renderToString } from "vue/server-renderer";
import { chineseTemplates } from "../../chineseTemplates";
import {
  chineseHtml,
  chineseText,
  chooseDisplayScript,
  hasTyped,
  installChineseDisplayScript,
  scriptOfLanguage,
} from "./displayScript";

vi.stubGlobal("localStorage", { getItem: () => null, setItem() {} });
vi.stubGlobal("addEventListener", () => {});
// `applyChineseDisplayScript` sets `lang` on the root element and a cookie on the document.
vi.stubGlobal("document", { documentElement: {} });

test.each([
  ["zh-Hant-TW", "traditional"],
  ["zh_HK", "traditional"],
  ["zh-MO", "traditional"],
  ["zh-CN", "simplified"],
  ["zh-Hans-HK", "simplified"],
  ["en-TW", "simplified"],
  ["", "simplified"],
])("a phone in %s reads %s characters", (language, script) => expect(scriptOfLanguage(language)).toBe(script));

/** What a learner sees of a template, drawn the way the build draws it. */
async function drawn(template: string, data: object) {
  // `hoistStatic` moves unchanging nodes out of the render function, so fixed texts are tested
  // under that condition too.
  const { code } = compile(template, {
    mode: "function",
    prefixIdentifiers: true,
    hoistStatic: true,
    nodeTransforms: [chineseTemplates],
  });
  // The compiled code is a function body that takes `Vue` and returns the render function.
  const render = new Function("Vue", code)(Vue) as Vue.RenderFunction;
  const app = Vue.createSSRApp({ data: () => data, render });
  // Its single root element inherits the `aria-label`, which shows that attributes passed to a
  // component are converted.
  app.component("own-deck", { render: () => Vue.h("section") });
  installChineseDisplayScript(app);
  return renderToString(app);
}

test("templates in plain simplified Chinese are shown in the script that was chosen", async () => {
  const template = `<div title="单词"><b>头发</b> {{ unit }}：{{ 1 + count }}<component is="i" v-if="count" :aria-label="unit">发展</component><p v-for="x in list">{{ x }}</p><u v-html="html"/><input value="书"><own-deck aria-label="跟读"/></div>`;
  // 后 has to change in 后面 but not in 皇后, and the `>` inside the quoted title must not end the tag
  // early.
  const data = { unit: "单元", count: 2, list: ["后面", "皇后"], html: `<s title="a>书">书</s><!--书-->` };
  const plain = await drawn(template, data);
  expect(plain).toContain(`<div title="单词"><b>头发</b> 单元：3<i aria-label="单元">发展</i>`);

  await chooseDisplayScript("traditional");
  const shown = await drawn(template, data);
  expect(shown).toContain(`<div title="單詞"><b>頭髮</b> 單元：3<i aria-label="單元">發展</i>`);
  expect(shown).toContain("<p>後面</p><p>皇后</p>");
  expect(shown).toContain(`<s title="a>書">書</s><!--书-->`);
  expect(shown).toContain(`value="书"`);
  expect(shown).toContain(`<section aria-label="跟讀">`);
  expect([chineseText(5), chineseText("word"), chineseHtml("1 < 2 书")]).toEqual([5, "word", "1 < 2 書"]);
  // Only an apostrophe between two letters, or one standing alone, is curled; the quotes around
  // bus stay straight.
  expect([chineseText("it's a 'bus'"), chineseText("'")]).toEqual(["it’s a 'bus'", "’"]);
  expect(["筆記", "笔记", "記 1", "書"].map((typed) => hasTyped("课堂笔记 1", typed))).toEqual([
    true,
    true,
    true,
    false,
  ]);

  // Going back must leave nothing converted, so the result is compared with the whole first
  // drawing.
  await chooseDisplayScript("simplified");
  expect(await drawn(template, data)).toBe(plain);
});
