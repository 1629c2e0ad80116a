import type { EvaluationResult } from "@velmo/protocol";
import { createHash, randomUUID } from "node:crypto";
import type { Reading, ScoredReading } from "./speech.ts";

/** `address` is the service's own, without the kind of scoring behind it. */
export type SpeechService = { address: string | undefined; appId: string; secretKey: string };

const coreType = "sent.eval";
const uploadTimeoutMs = 60_000;

/** The service's kind of audio for a file, by its name. */
export function speechAudioType(path = "") {
  const kind = /\.([a-z0-9]+)$/i.exec(path.split(/[?#]/, 1)[0]!)?.[1]?.toLowerCase();
  return kind && ["aac", "mp3", "ogg", "opus", "wav"].includes(kind) ? kind : "mp3";
}

const createSpeechTokenId = () => randomUUID().replaceAll("-", "");

/** The command that goes with a recording. The key signs it and is never sent. */
export function buildSpeechEvalMessages(
  { appId, secretKey }: SpeechService,
  refText: string,
  pronunciation: string,
  path = "",
  userId = createSpeechTokenId(),
) {
  const signed = (...parts: string[]) =>
    createHash("sha1")
      .update([...parts, secretKey].join(""))
      .digest("hex");
  const timestamp = String(Date.now());
  return {
    connect: {
      cmd: "connect",
      param: {
        sdk: { version: 16777472, source: 9, protocol: 2 },
        app: { applicationId: appId, sig: signed(appId, timestamp), timestamp },
      },
    },
    start: {
      cmd: "start",
      param: {
        app: { applicationId: appId, sig: signed(appId, timestamp, userId), userId, timestamp },
        audio: { audioType: speechAudioType(path), sampleRate: 16000, channel: 1, sampleBytes: 2 },
        request: {
          getParam: 1,
          attachAudioUrl: 1,
          coreType,
          refText,
          customized_pron: { type: "IPA88", pron: { [refText]: [pronunciation] } },
          tokenId: createSpeechTokenId(),
          dict_type: "IPA88",
        },
      },
    },
  };
}

export async function scoreOutside(
  service: SpeechService,
  speaker: number,
  { sound, text, transcriptions }: Reading,
): Promise<ScoredReading> {
  const file = "reading.wav";
  const isWord = !/\s/.test(text.trim());
  // The service learns that two readings are one learner's, and not whose they are.
  const userId = createHash("sha256").update(`${speaker}${service.secretKey}`).digest("hex").slice(0, 32);
  const form = new FormData();
  form.set("audio", new Blob([Uint8Array.from(sound)], { type: "audio/wav" }), file);
  form.set(
    "text",
    JSON.stringify(
      buildSpeechEvalMessages(service, text, (isWord && transcriptions[text.toLowerCase()]) || "", file, userId),
    ),
  );
  const reply = await fetch(`${service.address}/${coreType}`, {
    method: "POST",
    headers: { "Request-Index": "0" },
    body: form,
    signal: AbortSignal.timeout(uploadTimeoutMs),
  });
  const body = await reply.text();
  if (!body) throw new Error("empty evaluation response");
  const { result, audioUrl } = JSON.parse(body) as { result?: EvaluationResult; audioUrl?: string };
  return { result: result ?? {}, address: withScheme(audioUrl ?? "") };
}

/** The service names its copy without one. */
export function withScheme(address: string) {
  const trimmed = address.trim();
  return !trimmed || /^https?:\/\//i.test(trimmed) ? trimmed : `https://${trimmed}`;
}
