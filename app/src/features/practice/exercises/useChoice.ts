/*
 * Holds the state of one multiple-choice question and turns taps into results. The options are
 * built once at setup; each tap goes through tapOption, whose new choice replaces the old one, and
 * solved follows from it. A right answer scores higher if enough time passed between uncovering
 * the options and the tap.
 */
import type { CompareOption } from "@velmo/protocol";
import { computed, ref, watch } from "vue";
import { useAppSettingStore } from "../../../core/appSetting";
import { prepareSounds } from "../../../platform/sounds";
import { buildChoiceOptions, tapOption, type Choice, type ChoiceTap } from "./choice";

const thinkingMs = 2500;

/** One multiple-choice question: its options, whether they are still covered, and what a tap on one means. */
export function useChoice(
  compare: readonly CompareOption[],
  asks: "meaning" | "word",
  { isActive, canCover = true }: { isActive: () => boolean; canCover?: boolean },
) {
  prepareSounds("right", "wrong");
  const setting = useAppSettingStore();
  const choice = ref<Choice>({
    answered: false,
    options: buildChoiceOptions(compare, { count: setting.choiceOptionsCount, asks }),
  });
  const wantsOptions = ref(false);
  const uncovered = computed(() => !canCover || wantsOptions.value || setting.showHide === 2);
  const meaning = compare.find((option) => option.right)?.trans ?? "";
  const solved = computed(() => choice.value.options.some((option) => option.isRightAnswer && option.isChecked));

  // Time spent away from the question isn't time spent thinking.
  let thinkingSince: number | undefined;
  // Runs on leaving and on coming back; until uncover is called again, a right tap counts as
  // quick.
  watch(isActive, () => (thinkingSince = undefined));
  function uncover() {
    wantsOptions.value = true;
    thinkingSince = performance.now();
  }

  /** Nothing while the page looks elsewhere. */
  function choose(index: number): ChoiceTap | undefined {
    if (!isActive()) return;
    // Uncovered at 1000 ms, a right tap at 3500 ms passes 4, one at 3400 ms passes 3. Without a
    // call to uncover it is 3 as well.
    const thought = thinkingSince !== undefined && performance.now() - thinkingSince >= thinkingMs;
    const tap = tapOption(choice.value, index, { right: thought ? 4 : 3, wrong: 0 });
    choice.value = tap.choice;
    return tap;
  }
  return { choice, uncovered, uncover, choose, meaning, solved };
}
