/*
 * Shows a random line for what has just happened and clears it after 2.5 seconds.
 */
import { ref } from "vue";

const speechMs = 2500;
const lines = {
  tapped: ["准备好了吗？选一张卡牌来挑战我吧！"],
  right: ["单词能量收到！", "好厉害，又掌握了一个词！", "继续保持，我准备好接招啦！"],
  wrong: ["再看一眼这个单词，我们继续！", "别着急，下张卡会更顺利。", "记住这个词，下次就能答对啦！"],
};

/** What the monster says, for a moment. */
export function useMonsterSpeech() {
  const speech = ref("");
  let speaking: ReturnType<typeof setTimeout> | undefined;
  function say(kind: keyof typeof lines) {
    // Otherwise the timer of the line before would wipe this one too early.
    clearTimeout(speaking);
    speech.value = lines[kind][Math.floor(Math.random() * lines[kind].length)]!;
    speaking = setTimeout(() => (speech.value = ""), speechMs);
  }
  return { speech, say };
}
