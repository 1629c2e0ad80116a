/*
 * Keeps the letter editor of one exercise and passes each change through editLetters. The new
 * editor is stored before any sound or callback, so edited and judged already find the current
 * state.
 */
import { shallowRef } from "vue";
import { useAppSettingStore } from "../../../core/appSetting";
import { playSound, prepareSounds } from "../../../platform/sounds";
import { editLetters, startLetters, type LetterEdit, type LetterSlotCheck, type LetterSlotGroup } from "./letters";

type Reactions = { isActive: () => boolean; edited?: () => void; judged: (check: LetterSlotCheck) => void };

/** Letters on their way into the slots: what a key does, what is heard, and when an answer is full. */
export function useLetters(start: () => LetterSlotGroup[], { isActive, edited, judged }: Reactions) {
  const setting = useAppSettingStore();
  prepareSounds("right", "wrong", "delete", "key");
  // Shallow is enough because editLetters returns a new editor; writing into a slot directly would
  // update nothing on screen.
  const editor = shallowRef(startLetters(start()));

  function edit(change: LetterEdit) {
    if (!isActive()) return;
    const result = editLetters(editor.value, change);
    // Stored even when no slot changed, since moving the caret or selecting a letter also arrives
    // here.
    editor.value = result.editor;
    if (!result.changed) return;
    if (result.check) playSound(result.check.correct ? "right" : "wrong");
    else if (change.type === "delete") playSound("delete");
    else if (change.type === "letter" && setting.showClick) playSound("key");
    if (result.edited) edited?.();
    if (result.check) judged(result.check);
  }
  return { editor, edit, restart: () => (editor.value = startLetters(start())) };
}
