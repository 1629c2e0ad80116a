let convert = (text: string) => text;

/** Templates convert their texts to the learner's script by themselves. This is for the few that no template shows. */
export const inScript = (text: string) => convert(text);

export function setTextConversion(conversion: typeof convert) {
  convert = conversion;
}
