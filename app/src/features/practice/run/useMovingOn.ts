import { ref } from "vue";

const lateTapMs = 500;

/** A run that moves on by itself, unless the learner does something first or looks elsewhere. */
export function useMovingOn() {
  let move: ReturnType<typeof setTimeout> | undefined;
  /** It is about to do so: nobody needs the button. */
  const movesOn = ref(false);
  /** It has just done so: a tap on NEXT was meant for what stood there before. */
  const hasJustMoved = ref(false);

  function soon(action: () => unknown, ms = 1000) {
    stay();
    movesOn.value = true;
    move = setTimeout(() => {
      movesOn.value = false;
      hasJustMoved.value = true;
      setTimeout(() => (hasJustMoved.value = false), lateTapMs);
      return action();
    }, ms);
  }
  function stay() {
    clearTimeout(move);
    movesOn.value = false;
  }
  return { movesOn, hasJustMoved, soon, stay };
}
