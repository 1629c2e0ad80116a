import { watch, type Ref } from "vue";
import { makeRoom } from "../../../platform/players";

/** Whatever reads by itself waits while this lies open, and then goes on: nobody can read a card and listen. */
export const waitWhile = (isOpen: Readonly<Ref<boolean>>) =>
  watch(isOpen, (open, _, closes) => open && closes(makeRoom()), { immediate: true });
