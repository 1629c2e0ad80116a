import { computed, ref, shallowRef, type App } from "vue";
import { readStored, writeStored } from "../platform/storage";

/** Texts are written in simplified characters; this shows them in traditional ones to whoever wants that. */
export const displayScripts = { system: "跟随系统", simplified: "简体中文", traditional: "繁體中文" } as const;
export type DisplayScript = keyof typeof displayScripts;

export const CHINESE_DISPLAY_SCRIPT_KEY = "chinese-display-script";
export function storedDisplayScript(): DisplayScript {
  const stored = readStored(CHINESE_DISPLAY_SCRIPT_KEY);
  return stored === "simplified" || stored === "traditional" ? stored : "system";
}
export const chineseDisplayScript = ref(storedDisplayScript());
export const chineseDisplayScriptLabel = computed(() => displayScripts[chineseDisplayScript.value]);

/** zh-TW, zh_HK, zh-Hant-… are read in traditional characters, zh-Hans-HK isn't. */
export function scriptOfLanguage(language: string): "simplified" | "traditional" {
  const [tongue, ...parts] = language.toLowerCase().split(/[-_]/);
  const traditional =
    tongue === "zh" &&
    !parts.includes("hans") &&
    parts.some((part) => ["hant", "cht", "tw", "hk", "mo"].includes(part));
  return traditional ? "traditional" : "simplified";
}

// Set only while the traditional script is on, so the simplified one costs a single look.
const convert = shallowRef<(text: string) => string>();
const converted = new Map<string, string>();
const cacheSize = 2000;
const chinese = /[\u3400-\u9fff]/;

/** A text in the active script, with its apostrophes as a printer sets them; any other value as it is. */
export function chineseText<T>(value: T): T {
  if (typeof value !== "string") return value;
  if (value.includes("'")) return inActiveScript(value.replace(/([a-z])'(?=[a-z])|^'$/gi, "$1’")) as T & string;
  return inActiveScript(value);
}

function inActiveScript<T extends string>(value: T): T {
  if (!convert.value || !chinese.test(value)) return value;
  if (value === displayScripts.simplified) return value; // who looks for it knows it by these characters
  let text = converted.get(value);
  if (text === undefined) {
    text = convert.value(value);
    if (converted.size >= cacheSize) converted.clear();
    converted.set(value, text);
  }
  return text as T;
}

/** Whether a text has what she typed: as it was written, or as she reads it. */
export function hasTyped(text: string, typed: string) {
  const wanted = typed.trim().toLocaleLowerCase();
  const read = chineseText(text).toLocaleLowerCase();
  return text.toLocaleLowerCase().includes(wanted) || read.includes(wanted) || read.includes(chineseText(wanted));
}

/** What is made for her elsewhere, such as a printed list, has to be told. */
export const readsTraditional = () => convert.value !== undefined;

const htmlToken = /<!--[\s\S]*?-->|<(?:[^"'<>]|"[^"]*"|'[^']*')*>|[^<]+|</g;
const textAttribute = /(\s(?:title|alt|placeholder|aria-label)\s*=\s*)("[^"]*"|'[^']*')/gi;

/** The visible text of marked-up text, with the attributes that are read out or shown. */
export function chineseHtml<T>(html: T): T {
  if (!convert.value || typeof html !== "string" || !chinese.test(html)) return html;
  return html.replace(htmlToken, (token) => {
    if (token.startsWith("<!--") || token === "<") return token;
    return token.startsWith("<")
      ? token.replace(textAttribute, (_, name: string, value: string) => name + chineseText(value))
      : chineseText(token);
  }) as T;
}

/** Works out the script in force. The dictionaries are big, and come only when somebody reads traditional characters. */
export async function applyChineseDisplayScript() {
  const choice = chineseDisplayScript.value;
  const wanted = choice === "system" ? scriptOfLanguage(navigator.language) : choice;
  const toTraditional = wanted === "traditional" ? (await import("./toTraditional")).toTraditional : undefined;
  if (choice !== chineseDisplayScript.value) return;
  convert.value = toTraditional;
  document.documentElement.lang = wanted === "traditional" ? "zh-Hant" : "zh-Hans";
  document.cookie = `script=${wanted}; path=/; samesite=lax`; // for the few pages that the server writes
}

export async function chooseDisplayScript(script: DisplayScript) {
  writeStored(CHINESE_DISPLAY_SCRIPT_KEY, script);
  chineseDisplayScript.value = script;
  await applyChineseDisplayScript();
}

/** The names under which the build's template step finds the conversion. */
export function installChineseDisplayScript(app: App) {
  Object.assign(app.config.globalProperties, {
    $chineseText: chineseText,
    $chineseHtml: chineseHtml,
  });
  addEventListener("languagechange", () => void applyChineseDisplayScript());
}
