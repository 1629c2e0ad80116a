let convert: ((text: string) => string) | undefined;

/** What a learner types who reads traditional characters: the content has simplified ones. */
export async function simplified(text: string) {
  if (!/\p{Script=Han}/u.test(text)) return text;
  convert ??= (await import("opencc-js/t2cn")).Converter({ from: "tw", to: "cn" });
  return convert(text);
}
