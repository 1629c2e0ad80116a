import { computed, shallowRef } from "vue";
import { useAppSettingStore } from "../../../core/appSetting";
import { playSound, prepareSounds } from "../../../platform/sounds";
import { consonantsOf, editLetters, startLetters, type LetterEdit, type LetterSlotCheck, type LetterSlotGroup } from "./letters";

type Reactions = { isActive: () => boolean; edited?: () => void; judged: (check: LetterSlotCheck) => void };

/** Letters on their way into the slots: what a key does, what is heard, and when an answer is full. */
export function useLetters(start: () => LetterSlotGroup[], { isActive, edited, judged }: Reactions) {
  const setting = useAppSettingStore();
  prepareSounds("right", "wrong", "delete", "key");
  const editor = shallowRef(startLetters(start()));

  function edit(change: LetterEdit) {
    if (!isActive()) return;
    const result = editLetters(editor.value, change);
    editor.value = result.editor;
    if (!result.changed) return;
    if (result.check) playSound(result.check.correct ? "right" : "wrong");
    else if (change.type === "delete") playSound("delete");
    else if (change.type === "letter" && setting.showClick) playSound("key");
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
