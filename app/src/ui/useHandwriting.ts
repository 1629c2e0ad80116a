/*
 * Collects strokes from a pad and turns them into one accepted text or a list of choices. A
 * finished stroke starts a timer, and when it runs out the ink goes to the recognizer, whose
 * guesses are filtered and narrowed down. A single result clears the pad and is handed to
 * `written`; several wait in `choices` until `accept` is called. Whatever changes the ink first
 * cancels the reading under way.
 */
import { onScopeDispose, ref, shallowRef, watch } from "vue";
import { HandwritingPlugin } from "../platform/handwriting/HandwritingPlugin";
import { choicesOf } from "./handwritingChoices";
import type { InkPoint } from "./ink";
import { useHandwritingModel } from "./useHandwritingModel";

type Pad = {
  /** What would be right here; "" when anything may be written. */
  expected: () => string;
  /** Apostrophes and hyphens count; otherwise only letters do. */
  keepsMarks: () => boolean;
  size: () => { width: number; height: number };
  written: (text: string) => void;
};

const quietMs = 2000;

const isEnglish = (text: string) => /^[a-z]+(['’-]?[a-z]+)*$/i.test(text);

/** From the first stroke to the word: ink, quiet, recognition, and the question when it is in doubt. */
export function useHandwriting({ expected, keepsMarks, size, written }: Pad) {
  const { model, progress, modelError, prepareModel } = useHandwritingModel();
  const ink = shallowRef<InkPoint[][]>([]);
  const drawing = ref(false);
  const recognizing = ref(false);
  const recognitionError = ref("");
  const choices = shallowRef<string[]>([]);
  // Number of the latest reading; an answer that comes back under an older number is dropped.
  let newest = 0;
  let isWanted = false;
  let quiet: ReturnType<typeof setTimeout> | undefined;

  /** What was being read is out of date. */
  function cancelRecognition() {
    // The recognizer itself isn't stopped: raising the number makes its late answer count for
    // nothing.
    newest++;
    clearTimeout(quiet);
    isWanted = false;
    recognizing.value = false;
    recognitionError.value = "";
    choices.value = [];
  }
  onScopeDispose(cancelRecognition);

  function readSoon() {
    clearTimeout(quiet);
    if (ink.value.length) quiet = setTimeout(recognizeDraft, quietMs);
  }

  async function recognizeDraft() {
    clearTimeout(quiet);
    if (drawing.value || !ink.value.length) return;
    if (model.value !== "ready") {
      isWanted = true; // read as soon as there is a model
      if (model.value === "error") void prepareModel();
      return;
    }
    // Also clears old choices and errors; it must come before `mine` is taken, or this reading
    // would be out of date at once.
    cancelRecognition();
    const mine = newest;
    recognizing.value = true;
    try {
      const guesses = await HandwritingPlugin.recognizeDigitalInkByJs({ strokes: ink.value, ...size() });
      if (mine !== newest) return;
      const english = guesses.filter(({ text }) => isEnglish(text));
      const texts = choicesOf(english, expected());
      // `choicesOf` has already merged texts with the same letters, so dropping the marks can't
      // make two choices equal.
      const found = keepsMarks() ? texts : texts.map((text) => text.replace(/[^a-z]/gi, ""));
      if (found.length === 1) accept(found[0]!);
      else if (found.length) choices.value = found;
      else recognitionError.value = "没识别出英文，请重写";
    } catch (error) {
      console.warn(error);
      if (mine === newest) recognitionError.value = "手写识别失败，请重试";
    } finally {
      // A newer reading may have set this flag, so an outdated one leaves it alone.
      if (mine === newest) recognizing.value = false;
    }
  }
  // Catches up on ink whose quiet time ended before the model was ready.
  watch(model, (state) => state === "ready" && isWanted && recognizeDraft());

  function accept(text: string) {
    // Clearing comes first, so `written` finds an empty pad and no open question.
    clearInk();
    written(text);
  }

  function startStroke(point: InkPoint) {
    cancelRecognition();
    drawing.value = true;
    ink.value = [...ink.value, [point]];
  }
  // Adds to the last stroke in place, which doesn't trigger the shallow ref; `startStroke` must
  // have come before.
  const goOn = (point: InkPoint) => ink.value.at(-1)!.push(point);
  function endStroke() {
    drawing.value = false;
    readSoon();
  }
  function undoStroke() {
    cancelRecognition();
    drawing.value = false;
    ink.value = ink.value.slice(0, -1);
    // The remaining strokes are read anew after the quiet time; with none left no timer starts.
    readSoon();
  }
  function clearInk() {
    cancelRecognition();
    drawing.value = false;
    ink.value = [];
  }

  return {
    model,
    progress,
    modelError,
    prepareModel,
    ink,
    drawing,
    recognizing,
    recognitionError,
    choices,
    startStroke,
    goOn,
    endStroke,
    undoStroke,
    clearInk,
    recognizeDraft,
    accept,
  };
}
