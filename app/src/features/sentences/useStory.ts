import type { PassageSentence } from "@velmo/protocol";
import { computed, ref } from "vue";
import { getUnitPassage } from "../../core/calls/sentences";
import { getUserWordsByIds } from "../../core/calls/study";
import { useLoad } from "../../core/useLoad";
import { onHide } from "../../platform/pages/hooks";
import { handedWords } from "../../study/handedWords";
import { plainText } from "../../study/markup";
import { useVoice } from "../../study/useVoice";
import { openRecording } from "../speech";
import { openWord, openWordList } from "../words";

export type StoryQuery = { bookId?: string; unitId?: string; wordIds?: string; wordsKey?: string };

/** The title stands before the first sentence. */
const title = -1;

/** A unit's story, read aloud sentence by sentence or from here to its end. */
export function useStory({ bookId = "", unitId = "", ...words }: StoryQuery) {
  const { reply, state, refusal, load } = useLoad(() => getUnitPassage({ bookId, unitId }));
  const story = computed(() => reply.value?.data);
  const voice = useVoice();
  const current = ref(0);
  const isSlow = ref(false);
  const isReadingOn = ref(false);
  let reading = 0;

  function stop() {
    reading++;
    isReadingOn.value = false;
    voice.stop();
  }
  onHide(stop);

  function say(place: number) {
    current.value = place;
    voice.setRate(isSlow.value ? 0.8 : 1);
    const sentence = story.value?.sentenceList[place];
    if (sentence?.url) return voice.play(sentence.url);
    return voice.sayEnglish(plainText(sentence?.sentence ?? story.value?.title ?? ""));
  }
  const play = (place: number) => (stop(), say(place));

  async function readOn() {
    if (isReadingOn.value) return stop();
    const mine = ++reading;
    isReadingOn.value = true;
    const { length } = story.value!.sentenceList;
    for (let place = Math.max(current.value, 0); place < length; place++) {
      const how = await say(place);
      // A word of the list was heard in between.
      if (how === "stopped" && mine === reading) await voice.quiet();
      if (mine !== reading) return;
      if (how === "failed") return stop();
    }
    isReadingOn.value = false;
    current.value = 0;
  }

  function sayChinese(place: number, meaning: string) {
    stop();
    current.value = place;
    return voice.sayChinese(meaning);
  }
  function lookUp(word: string) {
    stop();
    openWord(word);
  }
  function record(place: number, { sentence, url }: PassageSentence) {
    stop();
    current.value = place;
    openRecording({ sentence: plainText(sentence), audio: url }, { onWordClick: openWord });
  }
  const openWords = async () => openWordList((await getUserWordsByIds({ wordIds: handedWords(words).join("|") })).list);

  async function open() {
    await load();
    voice.ahead({ lines: story.value?.sentenceList.map(({ sentence }) => ({ text: plainText(sentence) })) });
    if (current.value === 0 && !voice.playing.value) void play(title);
  }

  return {
    story,
    state,
    refusal,
    load: open,
    current,
    isSlow,
    isReadingOn,
    isPlaying: voice.playing,
    play,
    playTitle: () => play(title),
    readOn,
    sayChinese,
    lookUp,
    record,
    openWords,
  };
}
