import { h, type FunctionalComponent } from "vue";
import { inScript } from "../platform/script";
import { phrasesOf } from "./phrases";

/** A Chinese name that may need two lines: it parts between phrases, in a place that has `word-break: keep-all`. */
export const TitleText: FunctionalComponent<{ text: string }> = ({ text }) =>
  phrasesOf(inScript(text)).flatMap((phrase, place) => (place ? [h("wbr"), phrase] : [phrase]));
TitleText.props = ["text"];
