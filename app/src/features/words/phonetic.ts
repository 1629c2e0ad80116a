type Phonetics = { uk: string; us: string };

/** How the word sounds in the learner's accent, between slashes; the other accent when this one is missing. */
export function phoneticOf({ uk, us }: Phonetics, isBritish: boolean) {
  const sound = (isBritish ? uk || us : us || uk) ?? "";
  return sound && `/${sound}/`;
}
