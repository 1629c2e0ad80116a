import type { MentalStoryFrame } from "@velmo/protocol";
import { computed, onScopeDispose, reactive, ref, watch } from "vue";
import { useAppSettingStore } from "../../core/appSetting";
import { learnerKey } from "../../core/kept";
import { onHide } from "../../platform/pages/hooks";
import { readStored, removeStored, writeStored } from "../../platform/storage";
import type { Voice } from "../../study/useVoice";
import type { SceneStudy } from "./useSceneStudy";

/** A voice that hasn't begun by then doesn't come. */
export const storyVoiceMs = 15_000;

/** Where she is in a story that is heard, and in the hints to one of its questions. */
const atStart = { frame: 0, segment: 0, hasUnheard: false, questionId: 0, cue: 0 };

/**
 * A story as a chain of pictures that she hears with closed eyes. What can't be heard is shown, and she goes on by
 * hand: it never counts as heard.
 */
export function useAudioStory(study: SceneStudy, sessionId: number, voice: Voice) {
  const { preview, note, stage } = study;
  const setting = useAppSettingStore();
  const { frames: all = [], continuousPlaybackOrder = [] } = preview.mentalStory ?? {};
  const frames = continuousPlaybackOrder.flatMap((key) => all.find(({ frameKey }) => frameKey === key) ?? []);

  // So that no pause comes between two pictures.
  if (frames.length)
    voice.ahead({ lines: frames.map(({ narrationEn }) => ({ text: narrationEn })), chinese: frames.map(chineseOf) });

  const key = learnerKey(`sceneVocabulary.mentalStory.v1.${sessionId}`);
  const place = reactive({ ...atStart, ...readStored<typeof atStart>(key) });
  watch(place, () => writeStored(key, place));
  watch(stage, (now) => now === "COMPLETED" && removeStored(key), { immediate: true });

  /** "read": she reads this picture and goes on by hand. */
  const state = ref<"paused" | "plays" | "read">("paused");
  const notice = ref("");
  const playing = ref<"cn" | "en" | "">("");
  const frame = computed(() => frames[Math.min(place.frame, frames.length - 1)]);
  const isOver = computed(() => place.frame >= frames.length);
  const stepOf = ({ frameKey }: MentalStoryFrame) => preview.steps.find(({ stepKey }) => stepKey === frameKey)?.id;

  async function say(shown: MentalStoryFrame, from: number) {
    const spoken = [
      setting.isSceneAutoPlayChinese && (["cn", chineseOf(shown)] as const),
      setting.isSceneAutoPlayEnglish && (["en", shown.narrationEn] as const),
    ];
    let how: "ended" | "stopped" | "failed" | "silent" = "silent";
    for (const [segment, part] of spoken.entries()) {
      if (!part || !part[1] || segment < from) continue;
      place.segment = segment;
      playing.value = part[0];
      const began = Date.now();
      how = await (part[0] === "cn" ? voice.sayChinese(part[1]) : voice.sayEnglish(part[1]));
      if (how === "failed" && Date.now() - began >= storyVoiceMs) {
        // Her eyes are closed: the story goes on without this part.
        notice.value = "一段语音等待过久，已跳过并继续故事";
        place.hasUnheard = true;
        noteFrame("fallback", shown, "MEDIA_AUDIO_FALLBACK");
        how = "ended";
      }
      if (how !== "ended") break;
    }
    if (how !== "stopped") playing.value = "";
    return how;
  }

  let run = 0;
  /** From where it stopped: a sentence that was cut off is said again. */
  async function play() {
    const mine = ++run;
    state.value = "plays";
    notice.value = "";
    while (!isOver.value) {
      const shown = frames[place.frame]!;
      const how = await say(shown, place.segment);
      if (mine !== run) return;
      if (how === "stopped") return void (state.value = "paused");
      if (how !== "ended") {
        state.value = "read";
        place.hasUnheard = true;
        if (how === "silent") return;
        notice.value = "语音暂时不可用，请阅读文字后继续";
        noteFrame("fallback", shown, "MEDIA_AUDIO_FALLBACK");
        return;
      }
      passed(shown);
    }
    await finish();
  }
  const noteFrame = (
    name: string,
    shown: MentalStoryFrame,
    eventType: "STEP_COMPLETED" | "MEDIA_AUDIO_FALLBACK" | "MENTAL_FRAME_REPLAY",
  ) =>
    note(`mental-${name}-${shown.frameKey}`, {
      stepId: stepOf(shown),
      eventType,
      evidenceType: "EXPOSURE",
      durationMillis: 0,
    });
  function passed(shown: MentalStoryFrame) {
    noteFrame("step", shown, "STEP_COMPLETED");
    place.frame++;
    place.segment = 0;
  }

  async function finish() {
    state.value = "paused";
    await study.go("暂时无法继续，请重试", async () => {
      if (!place.hasUnheard)
        note("mental-watchthrough", {
          stepId: preview.steps.at(-1)?.id,
          eventType: "MENTAL_STORY_WATCHTHROUGH",
          evidenceType: "EXPOSURE",
          durationMillis: study.spentMs(),
        });
      await study.moveTo("CHECKPOINT");
    });
  }

  function pause() {
    run++;
    state.value = "paused";
    playing.value = "";
    voice.stop();
  }
  onHide(() => state.value === "plays" && pause());
  onScopeDispose(() => run++);

  return {
    frames,
    frame,
    place,
    state,
    notice,
    playing,
    isOver,
    play,
    pause,
    finish,
    /** She has read what couldn't be heard. The next picture may have a voice again. */
    readOn() {
      passed(frames[place.frame]!);
      return play();
    },
    /** One picture again, while she tries to recall its word. */
    async replay(shown: MentalStoryFrame) {
      run++;
      notice.value = "";
      noteFrame(`replay-${Date.now().toString(36)}`, shown, "MENTAL_FRAME_REPLAY");
      const { segment } = place;
      const how = await say(shown, 0);
      place.segment = segment;
      if (how === "failed") notice.value = "语音暂时不可用，请阅读文字后继续";
    },
    /** How far down the hints she is; each question begins at its event. */
    cueOf: (questionId: number) => (place.questionId === questionId ? place.cue : 0),
    setCue: (questionId: number, cue: number) =>
      Object.assign(place, { questionId, cue: place.questionId === questionId ? Math.max(place.cue, cue) : cue }),
  };
}

export const chineseOf = ({ transitionCn, visualizationCueCn, narrationCn, targetActionCn }: MentalStoryFrame) =>
  [transitionCn, visualizationCueCn, narrationCn, targetActionCn].filter(Boolean).join("。");
