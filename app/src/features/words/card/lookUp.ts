import type { WordBrief } from "@velmo/protocol";
import { watch } from "vue";
import { getWordSimple } from "../../../core/calls/words";
import { isRecord } from "../../../study/readWord";
import { accountNumber } from "../../../core/session";
import { lookupForms, normalizeLookupWord } from "../../../study/lookupWord";
import { marksRead } from "../marks/wordStatus";

// A word that was looked up once opens at once. The oldest leave first; another learner has marks of her own.
const known = new Map<string, WordBrief | undefined>();
const mostKnown = 300;
watch(accountNumber, () => known.clear(), { flush: "sync" });

export const knownWord = (token: unknown) => known.get(normalizeLookupWord(token));

/** The short entry of a tapped word, or nothing when no dictionary has it. */
export async function lookUp(token: unknown): Promise<WordBrief | undefined> {
  const forms = lookupForms(token);
  const key = forms[0];
  if (!key || known.has(key)) return key ? known.get(key) : undefined;
  const learner = accountNumber();
  const found = await firstKnown(forms);
  if (learner !== accountNumber()) return found;
  if (found) marksRead([found]);
  if (known.size >= mostKnown) known.delete(known.keys().next().value!);
  known.set(key, found);
  return found;
}

async function firstKnown(forms: string[]) {
  for (const letter of forms) {
    const { detail } = await getWordSimple({ letter });
    if (isRecord(detail)) return detail.word ? (detail as WordBrief) : undefined;
  }
  return undefined;
}
