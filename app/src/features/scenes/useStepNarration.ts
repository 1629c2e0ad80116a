/*
 * Speaks the current step while the story is being explored and shows which language is playing. A
 * watcher on stage and step cancels the old narration, prepares the next step's voice and starts
 * the new one; a tap can also ask for one language through the returned tell. Both share run,
 * whose latest number marks the narration that may still change state.
 */
import type { SceneStep } from "@velmo/protocol";
import { ref, watch } from "vue";
import { useAppSettingStore } from "../../core/appSetting";
import type { Voice } from "../../study/useVoice";
import type { SceneStudy } from "./useSceneStudy";

export type Language = "en" | "cn";

/** Reads each step of a story aloud as it comes up, in the languages that she has switched on. */
export function useStepNarration({ way, stage, step, preview }: SceneStudy, voice: Voice) {
  const setting = useAppSettingStore();
  const playing = ref<Language | "">("");
  const notice = ref("");
  let run = 0;

  async function tell({ narrationEn, narrationCn }: SceneStep, ...languages: Language[]) {
    const mine = ++run;
    notice.value = "";
    for (const language of languages) {
      playing.value = language;
      const how = await (language === "en" ? voice.sayEnglish(narrationEn) : voice.sayChinese(narrationCn));
      // A newer narration owns playing and notice by now, so this one leaves them alone.
      if (mine !== run) return;
      if (how === "failed") notice.value = "这段语音暂时不可用，可以继续阅读文字学习";
      if (how !== "ended") break;
    }
    playing.value = "";
  }

  const isOn = (language: Language) =>
    language === "en" ? setting.isSceneAutoPlayEnglish : setting.isSceneAutoPlayChinese;
  watch(
    () => stage.value === "EXPLORING" && step.value,
    (now) => {
      run++;
      playing.value = "";
      notice.value = "";
      voice.stop();
      if (!now) return;
      // At the last step there is no next one, and nothing is prepared.
      const next = preview.steps[preview.steps.indexOf(now) + 1];
      if (next) voice.ahead({ lines: [{ text: next.narrationEn }], chinese: [next.narrationCn] });
      // With both switches on, guided stories explain in Chinese first; the others begin in
      // English.
      const order: Language[] = way === "guided" ? ["cn", "en"] : ["en", "cn"];
      void tell(now, ...order.filter(isOn));
    },
    { immediate: true },
  );
  return {
    playing,
    notice,
    tell: (language: Language) => stage.value === "EXPLORING" && step.value && tell(step.value, language),
  };
}
