import { Converter } from "opencc-js/cn2t";

const convert = Converter({ from: "cn", to: "tw" });

/** Alone, the converter takes 钟 for the family name 鍾. Here it is nearly always a clock, 鐘, except in 鍾愛 and its like. */
export const toTraditional = (text: string) => convert(text).replace(/鍾(?![愛情意馗靈離])/g, "鐘");
