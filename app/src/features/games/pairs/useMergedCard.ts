/*
 * Fetches the example sentence of the pair just found and speaks its word or sentence, with flags
 * for loading and failure. The sentence is written into the word that `merged` returns and then
 * saved, so it stays with the round.
 */
import { reactive, ref } from "vue";
import { getWordDetail } from "../../../core/calls/words";
import { onUnload } from "../../../platform/pages/hooks";
import type { PlayEnd } from "../../../platform/player";
import type { Voice } from "../../../study/useVoice";
import { pickPairExample, type PairWord } from "./pairGame";

/** The card that a found pair becomes: its sentence comes while she looks at it, and both are heard. */
export function useMergedCard(
  voice: Voice,
  merged: () => PairWord | undefined,
  { isHers, save }: { isHers: () => boolean; save: () => void },
) {
  const example = reactive({ loading: false, failed: false });
  const soundFailed = ref(false);
  // The number of the latest request. If request 1 is waiting and `leave` raises this to 2, the
  // answer, error and loading flag of request 1 are ignored.
  let newest = 0;
  const leave = () => void newest++;
  onUnload(leave);

  async function findExample() {
    const word = merged();
    const mine = ++newest;
    Object.assign(example, { loading: false, failed: false });
    soundFailed.value = false;
    // A word without any sentence counts as loaded too and isn't asked for again. A failed request
    // leaves the mark unset, so a further call tries once more.
    if (!word || word.exampleLoaded) return;
    example.loading = true;
    try {
      const { list } = await getWordDetail({ wordIds: word.id });
      if (mine !== newest || !isHers()) return;
      const record = list.find(({ id }) => String(id) === word.id);
      if (!record) throw new Error(`no record of ${word.word}`);
      word.example = pickPairExample(record, word.word);
      word.exampleLoaded = true;
      save();
    } catch (error) {
      if (mine !== newest) return;
      console.warn(error);
      example.failed = true;
    } finally {
      if (mine === newest) example.loading = false;
    }
  }

  async function say(speaking: Promise<PlayEnd>) {
    soundFailed.value = false;
    // Failure is shown only while a merged card is open.
    if ((await speaking) === "failed" && merged()) soundFailed.value = true;
  }
  const sayWord = ({ word, audio }: PairWord) => say(voice.sayWord({ word, audio, ukAudio: audio }));
  const saySentence = (sentence: string) => say(voice.sayEnglish(sentence));

  return { example, findExample, soundFailed, sayWord, saySentence, leave };
}
