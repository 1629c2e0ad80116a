import type { SentenceRecord, UnitTag } from "@velmo/protocol";
import { computed, reactive, ref, watch } from "vue";
import { addSentenceReading } from "../../core/calls/sentences";
import { getUserWordsByIds } from "../../core/calls/study";
import type { SentenceBookQuery } from "../../core/links";
import { noteMistake } from "../../core/mistakes";
import { reportFailure } from "../../core/showMessageToast";
import { actionSheet, showToast } from "../../platform/dialogs";
import { onBackPress, onShow } from "../../platform/pages/hooks";
import { ask, openOver } from "../../platform/pages/over";
import { playSound } from "../../platform/sounds";
import { plainText } from "../../study/markup";
import { useVoice } from "../../study/useVoice";
import { openRecording } from "../speech";
import { MaskPopup } from "../wordLists";
import { openWord, openWordList } from "../words";
import { askFilter } from "./familiarity";
import FocusWordSheet from "./FocusWordSheet.vue";
import { openUnits } from "./openUnits";
import PracticeSheet from "./PracticeSheet.vue";
import SentenceExportSheet from "./SentenceExportSheet.vue";
import SentenceSearch from "./SentenceSearch.vue";
import { useSentenceBook } from "./useSentenceBook";
import { useSentenceEdits } from "./useSentenceEdits";
import { useSentenceImport } from "./useSentenceImport";
import { usePlayQueue } from "./usePlayQueue";
import { keyOfSentence, useSentenceList } from "./useSentenceList";

export type ListOfRows = { scrollTo: (index: number) => Promise<void>; toTop: () => void };

const maskParts = [
  { part: "english", label: "遮挡英文" },
  { part: "chinese", label: "遮挡中文" },
] as const;

/** The unit of a sentence book that is on the screen, and everything that can be done from there. */
export function useSentencePage(query: SentenceBookQuery, rows: () => ListOfRows | null) {
  const book = useSentenceBook(query);
  const { wanted, reply, units, unit, canEdit } = book;
  const list = useSentenceList(
    () => rows()?.toTop(),
    (place) => rows()?.scrollTo(place),
  );
  const { shown, mode, kept, familiarity, current } = list;

  async function load() {
    const asked = wanted.value;
    await book.load();
    if (asked !== wanted.value || reply.value?.asked !== asked) return; // a later load brings it
    list.take(reply.value.sentences);
    voice.ahead({ lines: reply.value.sentences.map(({ enContent }) => ({ text: plainText(enContent) })) });
    wanted.value = reply.value.unit;
    if (book.isManaged && canEdit.value && !units.value.length) void chooseUnit();
  }
  const edits = useSentenceEdits(book, list, load);
  const importing = useSentenceImport(book, edits, load);
  // What was marked in practice shows when she comes back; what she is arranging stays as it is.
  onShow(() => (mode.value === "edit" ? undefined : load()));
  const voice = useVoice();
  const queue = usePlayQueue(book, list, async (key) => {
    const before = wanted.value;
    list.forget();
    wanted.value = key;
    try {
      await load();
    } catch (error) {
      noteMistake(error);
      // It is heard all the same, and she must be able to pause it.
      if (wanted.value === key) wanted.value = before;
    }
  });
  /** What is tapped next sounds as fast as the whole unit. */
  function silence() {
    voice.stop();
    queue.stop();
    voice.setRate(queue.speed.value);
  }

  let isChoosing = false;
  async function chooseUnit() {
    if (isChoosing || !(await edits.leave())) return;
    isChoosing = true;
    const key = await openUnits(book, unitsChanged);
    isChoosing = false;
    if (key) await showUnit(key);
  }
  async function showUnit(key: string) {
    if (key === unit.value?.key) return;
    silence();
    playSound("unit");
    wanted.value = key;
    list.take([]);
    await load();
  }
  /** The one that she edited last is shown. */
  async function unitsChanged(edited?: UnitTag) {
    await load();
    const last = edited && units.value.find(({ key, name }) => key === String(edited.id) || name === edited.tag);
    if (last) await showUnit(last.key);
  }

  /** Changes need the whole unit in sight and at rest. */
  const canChange = computed(() => canEdit.value && mode.value === "read" && !kept.value.size);

  async function chooseFamiliarity() {
    const chosen = await askFilter();
    if (chosen === undefined) return;
    silence();
    familiarity.value = chosen;
  }
  async function startPicking() {
    if (mode.value === "edit" && !(await edits.leave())) return;
    silence();
    list.startPicking();
  }

  onBackPress(() => {
    if (mode.value !== "pick") return true;
    list.endPicking();
    return false;
  });

  function startEditing() {
    silence();
    list.startEditing();
  }

  function play(sentence: SentenceRecord) {
    silence();
    list.selected.value = keyOfSentence(sentence);
    return sentence.url ? voice.play(sentence.url) : voice.sayEnglish(plainText(sentence.enContent));
  }
  function record(sentence: SentenceRecord) {
    silence();
    const { url, scoreInfo, enContent } = sentence;
    openRecording(
      { sentence: plainText(enContent), audio: url, scoreInfo, keepRecording: true },
      {
        onWordClick(word) {
          silence();
          return voice.sayWord({ word });
        },
        onClosed: () => (book.isSaved ? void load().catch(reportFailure) : undefined),
        async onResult(score) {
          edits.change((other) => other.enContent === enContent, { scoreInfo: score });
          await addSentenceReading({ scoreInfo: JSON.stringify(score), bookId: book.bookId, sentence: enContent });
        },
      },
    );
  }

  const masks = ref({ english: false, chinese: false });
  /** Meanings that she has looked at under the mask. They stay until she masks them anew. */
  const revealed = reactive(new Set<string>());
  watch(masks, () => revealed.clear());

  return {
    book,
    list,
    edits,
    importing,
    voice,
    load,
    canChange,
    chooseUnit,
    chooseFamiliarity,
    startPicking,
    queue,
    silence,
    play,
    playMeaning(chinese: string) {
      silence();
      return voice.sayChinese(chinese);
    },
    record,
    lookUp(word: string) {
      voice.stop();
      openWord(word);
    },
    /** Sentences need a unit; the panel makes the first one. */
    importNew: () => (book.isManaged && reply.value && !units.value.length ? chooseUnit() : importing.open()),
    masks,
    revealed,
    isMasked: computed(() => masks.value.english || masks.value.chinese),
    openMasks: () =>
      openOver(MaskPopup<"english" | "chinese">, () => ({
        parts: maskParts,
        modelValue: masks.value,
        "onUpdate:modelValue": (chosen: { english: boolean; chinese: boolean }) => (masks.value = chosen),
      })),
    async search() {
      const place = await ask(SentenceSearch, (choose: (place: number) => void) => ({
        sentences: shown.value,
        onChoose: choose,
      }));
      if (place === undefined) return;
      silence();
      await list.goTo(place);
    },
    async openWords() {
      const ids = new Set(shown.value.flatMap(({ detail }) => detail.map(({ id }) => id)).filter((id) => id > 0));
      if (!ids.size) return showToast("没有单词🫠");
      openWordList((await getUserWordsByIds({ wordIds: [...ids].join("|") })).list);
    },
    practise() {
      if (!edits.stored.value.length) return showToast("没有可练习的句子");
      silence();
      openOver(PracticeSheet, () => ({ book, place: current.value ? edits.placeOf(current.value) : 0 }));
    },
    async openMenu() {
      const entries = [
        { text: "播放设置", run: queue.openSettings },
        { text: "⌛️定时", run: queue.openTimer },
        { text: "重点词设置", run: () => openOver(FocusWordSheet) },
        {
          text: "导出PDF",
          run: () =>
            openOver(SentenceExportSheet, () => ({ sentences: edits.stored.value, title: reply.value?.name ?? "" })),
        },
        ...(canChange.value && shown.value.length ? [{ text: "编辑", run: startEditing }] : []),
      ];
      const place = await actionSheet(entries.map(({ text }) => text));
      if (place === undefined) return;
      voice.stop();
      entries[place]!.run();
    },
  };
}
