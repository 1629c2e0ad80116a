import { Converter } from "opencc-js/cn2t";

export const toTraditional = Converter({ from: "cn", to: "tw" });
