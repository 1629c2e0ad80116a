import type { EvaluationResult } from "@velmo/protocol";
import { askRecording, sendRecording } from "../../core/calls/speech";
import { useAppSettingStore } from "../../core/appSetting";
import { base64Of } from "../../platform/base64";
import type { Recording } from "../../platform/recorder";

export type SpeechEvalReply = {
  result: EvaluationResult;
  /** The recording on this phone. */
  replayUrl: string;
  /** The copy that the server kept for another day, where one was asked for. */
  stAudioUrl: string;
};

/** Has a reading scored. `pronunciation` is how a single word is meant to be read; a sentence goes without. */
export async function evaluateSpeech(
  refText: string,
  pronunciation: string,
  recording: Recording,
  keep = false,
): Promise<SpeechEvalReply> {
  const { result, audioUrl } = await sendRecording({
    audio: await base64Of(recording.file),
    refText,
    pron: pronunciation,
    accent: useAppSettingStore().isIpaUK ? "uk" : "us",
    keep,
  });
  return { result, replayUrl: recording.address, stAudioUrl: audioUrl };
}

/** Where a player finds the recording of a stored score: its speaker alone gets it. */
export async function playableRecording(audioUrl: string) {
  if (!audioUrl || audioUrl.includes(":")) return audioUrl;
  const { audio } = await askRecording({ id: audioUrl });
  return `data:audio/mpeg;base64,${audio}`;
}
