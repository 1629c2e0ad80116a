import type { WordBrief } from "@velmo/protocol";
import { getWordSimple } from "../../core/calls/words";
import { isRecord } from "../../core/readWord";
import { lookupForms, normalizeLookupWord } from "./lookupWord";
import { marksRead } from "./wordStatus";

// A word that was looked up once opens at once. The oldest leave first.
const known = new Map<string, WordBrief | undefined>();
const mostKnown = 300;

/** The short entry of a tapped word, or nothing when no dictionary has it. */
export async function lookUp(token: unknown): Promise<WordBrief | undefined> {
  const forms = lookupForms(token);
  const key = forms[0];
  if (!key || known.has(key)) return key ? known.get(key) : undefined;
  let found: WordBrief | undefined;
  for (const letter of forms) {
    const { detail } = await getWordSimple({ letter });
    if (isRecord(detail) && detail.word) {
      found = detail as WordBrief;
      break;
    }
  }
  if (found) marksRead([found]);
  if (known.size >= mostKnown) known.delete(known.keys().next().value!);
  known.set(key, found);
  return found;
}
export const knownWord = (token: unknown) => known.get(normalizeLookupWord(token));
