import { computed, shallowRef } from "vue";
import { useAppSettingStore } from "../../../core/appSetting";
import type { PracticeSoundCue } from "./exercise";
import { consonantsOf, editLetters, startLetters, type LetterEdit, type LetterSlotCheck, type LetterSlotGroup } from "./letters";

type Reactions = { isActive: () => boolean; sound: (cue: PracticeSoundCue) => void; edited?: () => void; judged: (check: LetterSlotCheck) => void };

/** Letters on their way into the slots: what a key does, what is heard, and when an answer is full. */
export function useLetters(start: () => LetterSlotGroup[], { isActive, sound, edited, judged }: Reactions) {
  const setting = useAppSettingStore();
  const editor = shallowRef(startLetters(start()));

  function edit(change: LetterEdit) {
    if (!isActive()) return;
    const result = editLetters(editor.value, change);
    editor.value = result.editor;
    if (!result.changed) return;
    if (result.check) sound(result.check.correct ? "answerRight" : "answerWrong");
    else if (change.type === "delete") sound("delete");
    else if (change.type === "letter" && setting.showClick) sound("enter");
    if (result.edited) edited?.();
    if (result.check) judged(result.check);
  }
  const keyboard = {
    letter: (letter: string) => edit({ type: "letter", letter }),
    delete: () => edit({ type: "delete" }),
    move: (by: 1 | -1) => edit({ type: "move", by }),
  };
  return { editor, edit, keyboard, consonants: computed(() => consonantsOf(editor.value.groups)), restart: () => (editor.value = startLetters(start())) };
}
