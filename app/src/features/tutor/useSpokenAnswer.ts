import type { ReadingKind } from "@velmo/protocol";
import { newRequestId } from "@velmo/rules";
import { computed, onScopeDispose, ref, shallowRef } from "vue";
import { sendTutorAudio } from "../../core/calls/tutor";
import { Hitch } from "../../platform/hitch";
import { chosenAccent } from "../../study/accent";
import { onHide } from "../../platform/pages/hooks";
import { microphoneFault } from "../../platform/permissions";
import { openRecorder, type Recorder, type Recording } from "../../platform/recorder";
import { base64Of } from "../../platform/base64";
import { repairTranscript } from "./transcript";
import type { Tutor } from "./useTutor";

/** What a recording is for: an answer to be written down, or a word or line to be scored. */
export type Purpose = "transcribe" | "word" | "sentence";
type About = { sessionId: string; version: number; turnId: string; requestId: string; kind: ReadingKind };

const mostSeconds = 60;
const leastSeconds = 0.5;
/** 16 bits, 16,000 times a second. */
const secondsOf = ({ file }: Recording) => file.size / 32_000;
const mostBytes = 8 * 1024 * 1024;

/** Her voice: one recording at a time, and kept until it has arrived or she drops it. */
export function useSpokenAnswer(
  tutor: Tutor,
  {
    silence,
    openTurn,
    heard,
  }: {
    silence: () => void;
    openTurn: () => string | undefined;
    heard: (sessionId: string, turnId: string, draftId: string, transcript: string) => void;
  },
) {
  const state = ref<"idle" | "starting" | "recording">("idle");
  const purpose = ref<Purpose>("transcribe");
  const kept = shallowRef<Recording>();
  const recorder = shallowRef<Recorder>();
  const levels = computed(() => recorder.value?.levels ?? []);
  let about: About | undefined;
  let newest = 0;

  function drop() {
    kept.value?.forget();
    kept.value = undefined;
  }
  /** Nothing comes of what she is saying. */
  function cancel() {
    newest++;
    recorder.value?.cancel();
    recorder.value = undefined;
    state.value = "idle";
  }
  onHide(cancel);
  onScopeDispose(() => {
    cancel();
    drop();
  });

  async function start(wanted: Purpose) {
    const session = tutor.session.value;
    const turnId = openTurn();
    if (tutor.busy.value || state.value !== "idle" || !session || !turnId) return;
    const mine = ++newest;
    silence();
    drop();
    purpose.value = wanted;
    tutor.notice.value = "";
    about = {
      sessionId: session.id,
      version: session.version,
      turnId,
      requestId: newRequestId("voice"),
      kind: wanted === "word" ? "WORD" : "SENTENCE",
    };
    state.value = "starting";
    try {
      const opened = await openRecorder();
      if (mine !== newest) return opened.cancel();
      recorder.value = opened;
      state.value = "recording";
      const made = await opened.record(mostSeconds);
      if (mine !== newest) return made?.forget();
      recorder.value = undefined;
      state.value = "idle";
      if (made) await take(made);
    } catch (error) {
      if (mine !== newest) return;
      cancel();
      tutor.notice.value = microphoneFault(error) ?? "录音失败或权限未开启，可重录或输入文字";
    }
  }

  function take(made: Recording) {
    kept.value = made;
    if (purpose.value !== "transcribe") return undefined;
    if (secondsOf(made) >= leastSeconds) return submit();
    drop();
    return tutor.tell("说话时间太短，请按住再说一次");
  }

  /** Before the microphone is open there is nothing to keep. */
  const stop = () => (state.value === "starting" ? cancel() : recorder.value?.stop());

  const submit = () =>
    tutor.step(
      async () => {
        const recording = kept.value;
        const isStill = () => about && about.sessionId === tutor.session.value?.id && about.turnId === openTurn();
        if (!recording || !about || !isStill()) throw new Hitch("题目已改变，请重新录音");
        if (recording.file.size > mostBytes) throw new Hitch("录音超过 8MB");
        const action = purpose.value === "transcribe" ? "transcribe" : "assessment";
        const metadata = { ...about, accent: chosenAccent() };
        const reply = await sendTutorAudio(about.sessionId, {
          action,
          metadata,
          audioBase64: await base64Of(recording.file),
        });
        tutor.apply(reply);
        if (action === "transcribe") {
          const { voiceDraft } = reply;
          if (voiceDraft?.turnId !== about.turnId || !isStill()) throw new Hitch("题目已改变，请重新录音");
          const text = repairTranscript(voiceDraft.transcript);
          if (text === undefined) throw new Hitch("识别文字编码异常，请重新录音；若仍出现，请更新识别服务");
          heard(about.sessionId, about.turnId, voiceDraft.id, text);
        }
        drop();
      },
      purpose.value === "transcribe" ? "Gronu正在听清你说的话…" : "Gronu正在认真听你的发音…",
    );

  return { state, purpose, kept, levels, start, stop, cancel, submit, drop };
}
export type SpokenAnswer = ReturnType<typeof useSpokenAnswer>;
