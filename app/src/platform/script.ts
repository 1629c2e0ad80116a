let convert = (text: string) => text;

/** Templates convert their texts to the learner's script by themselves. This is for the few that no template shows. */
export const inScript = (text: string) => convert(text);

export function setTextConversion(conversion: typeof convert) {
  convert = conversion;
}

/** What a learner calls a unit or a book may be in either language; only English is said and drawn as such. */
export const isEnglish = (text = "") => /^[\s!-~‘’“”–—…]+$/.test(text);
