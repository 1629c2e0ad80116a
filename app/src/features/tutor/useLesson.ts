import type { SocraticSession } from "@velmo/protocol";
import { newRequestId } from "@velmo/rules";
import { computed, onMounted, ref, watch } from "vue";
import { ApiError } from "../../core/ApiError";
import { getBookUnitDetail } from "../../core/calls/books";
import { getUnitPassage } from "../../core/calls/sentences";
import { beginTutorSession, findLesson, recognizeLesson } from "../../core/calls/tutor";
import { noteMistake } from "../../core/mistakes";
import { confirmDialog } from "../../platform/dialogs";
import { Hitch } from "../../platform/hitch";
import { pickPicture } from "../../platform/pictures";
import { cleanTargetWords } from "../../study/targetWords";
import { gronuAddress } from "../../ui/gronu";
import type { WordListEntry } from "./entry";
import { holdsWord, mostTargetWords, splitWordList, withoutWord, wordsInLesson } from "./lessonWords";
import type { Tutor } from "./useTutor";

async function passageOf({ bookId, unitName }: { bookId: string; unitName: string }) {
  const { data } = await getUnitPassage({ bookId, unitId: unitName });
  return data.sentenceList.map(({ sentence }) => sentence).join(" ");
}

const lessonWith = async (words: string[]) => (await findLesson({ words: words.slice(0, 500) })).lessonText;

const englishIn = (text: string) => text.toLowerCase().match(/[a-z]+/g) ?? [];
/** Little of the one before is left, and little of this one was there. */
function isAnother(lesson: string, before: string) {
  const [now, old] = [new Set(englishIn(lesson)), new Set(englishIn(before))];
  const shared = [...old].filter((word) => now.has(word)).length;
  return old.size > 3 && now.size > 0 && shared < old.size / 2 && shared < now.size / 2;
}

/** The lesson that she prepares: its text, and the words to talk about. */
export function useLesson(tutor: Tutor, entry: WordListEntry | undefined, begun: () => void) {
  const text = ref("");
  /** The target words as they stand in the field. */
  const field = ref("");
  const words = computed(() => splitWordList(field.value));
  const isChecked = ref(false);
  /** How the words came there, while nobody has changed them. */
  const selection = ref("");
  const photo = ref("");
  const isReading = ref(false);
  const isStarting = ref(false);
  /** Words that she has chosen herself stay, whatever she mends in the text. */
  let areHers = false;
  /** The same lesson is begun once, however often she has to try. */
  let requestId = newRequestId("lesson");
  watch([text, field], () => (requestId = newRequestId("lesson")), { flush: "sync" });

  // What she was told to put right she is putting right.
  watch([text, field, isChecked], () => (tutor.notice.value = ""));

  const unitWords = ref(entry?.words ?? []);
  const unitLoading = ref(false);
  const unitError = ref("");

  function choose() {
    if (areHers || !unitWords.value.length) return;
    const found = wordsInLesson(unitWords.value, text.value);
    const chosen = found.slice(0, mostTargetWords);
    field.value = chosen.join(", ");
    isChecked.value = false;
    const most = found.length > mostTargetWords ? "（每轮最多 12 个）" : "";
    if (!text.value.trim()) selection.value = "";
    else if (chosen.length) selection.value = `已按课文自动选择 ${chosen.length} 个重点词${most}，可以手动调整。`;
    else selection.value = "课文中没有匹配到当前单元的单词，可以手动选择或填写。";
  }
  function write(lesson: string) {
    const before = text.value;
    text.value = lesson;
    isChecked.value = false;
    // An empty sheet is the beginning of another lesson, and so is one that was pasted over the last.
    if (!lesson.trim() || isAnother(lesson, before)) areHers = false;
    choose();
  }
  function writeWords(list: string) {
    field.value = list;
    areHers = true;
    selection.value = "";
  }
  function toggleWord(word: string) {
    const isChosen = holdsWord(words.value, word);
    if (!isChosen && words.value.length >= mostTargetWords) return tutor.tell("每轮最多选择 12 个重点词");
    writeWords((isChosen ? withoutWord(words.value, word) : [...words.value, word]).join(", "));
    isChecked.value = false;
  }

  async function loadUnit() {
    if (!entry?.unit || unitLoading.value) return;
    const { bookId, unitName } = entry.unit;
    const isOwn = bookId.startsWith("zj") && /^\d+$/.test(unitName);
    unitLoading.value = true;
    unitError.value = "";
    try {
      const { list } = await getBookUnitDetail({ bookId, unitName, ...(isOwn && { tagId: Number(unitName) }) });
      unitWords.value = cleanTargetWords(list);
      choose();
      if (!unitWords.value.length) unitError.value = "当前单元暂未读到单词，请重试";
    } catch (error) {
      if (!(error instanceof ApiError)) throw error;
      unitError.value = "单元单词加载失败，请点击重试";
    } finally {
      unitLoading.value = false;
    }
  }

  /** The text of an article or of a unit lies there already; any other list gets one that holds its words. */
  async function layText() {
    const found =
      entry?.text ||
      (entry?.unit && (await passageOf(entry.unit).catch(noteMistake))) ||
      (entry?.words.length && (await lessonWith(entry.words).catch(noteMistake)));
    if (found && !text.value && !tutor.session.value) write(found);
  }
  onMounted(layText);

  async function takePhoto() {
    if (tutor.busy.value) return;
    const picture = await pickPicture({ longestSide: 2400 });
    if (!picture) return;
    const image = `data:image/jpeg;base64,${picture.base64}`;
    isReading.value = true;
    let doubts: string[] = [];
    await tutor.step(async () => {
      const { lessonText, uncertainties = [] } = await recognizeLesson({ image, requestId: newRequestId("photo") });
      if (!lessonText.trim()) throw new Hitch("没有识别到课文，请换一张清晰图片或粘贴文字");
      photo.value = image;
      areHers = false;
      write(lessonText);
      doubts = uncertainties;
    }, "正在识别课文…");
    isReading.value = false;
    return doubts.length ? `有内容需要核对：${doubts.join("；")}` : "";
  }

  /** What is still missing, in the order in which she meets it. */
  function missing() {
    if (tutor.busy.value) return "上一步还在处理中，请稍候";
    if (!text.value.trim()) return "请先添加课文，并检查识别出的文字";
    if (!words.value.length) return "请填写至少一个重点词，多个词用逗号分隔";
    if (words.value.length > mostTargetWords) return "每次最多学习 12 个重点词";
    return isChecked.value ? "" : "请先勾选“我已核对课文和重点词”";
  }

  async function start(sourceSessionId?: string) {
    const problem = missing();
    if (problem) return tutor.tell(problem);
    isStarting.value = true;
    let why = "";
    const isBegun = await tutor.step(
      async () => {
        const session = await beginTutorSession({
          requestId,
          confirmed: true,
          lessonText: text.value.trim(),
          targetWords: words.value,
          ...(sourceSessionId && { sourceSessionId }),
        });
        if (!session.question && session.status !== "FINISHED") throw new Hitch("未能生成学习题目，请重试");
        requestId = newRequestId("lesson");
        tutor.favourites.value = [];
        tutor.apply(session);
      },
      "Gronu正在准备问题…",
      (message) => (why = tutor.notice.value = message),
    );
    isStarting.value = false;
    if (isBegun) return begun();
    const picture = gronuAddress("sorry");
    if (why) await confirmDialog({ title: "这次还没准备好", text: why, confirm: "知道了", cancel: "", picture });
  }

  /** Ends the talk; its lesson lies there again, also when the talk had begun on another day. */
  function layOut({ lessonText, targetWords }: SocraticSession) {
    text.value = lessonText;
    field.value = targetWords.join(", ");
    areHers = true;
    selection.value = "";
    isChecked.value = false;
    tutor.leave();
  }
  /** The same lesson once more, with other questions. */
  async function again() {
    const held = tutor.session.value;
    if (!held || tutor.busy.value) return;
    layOut(held);
    isChecked.value = true;
    await start(held.id);
  }
  function change() {
    layOut(tutor.session.value!);
    requestId = newRequestId("lesson");
  }

  return {
    text,
    field,
    words,
    isChecked,
    selection,
    photo,
    isReading,
    isStarting,
    entry,
    unitWords,
    unitLoading,
    unitError,
    write,
    writeWords,
    toggleWord,
    loadUnit,
    takePhoto,
    start,
    again,
    change,
  };
}
export type Lesson = ReturnType<typeof useLesson>;
