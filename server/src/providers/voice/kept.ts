import { createHash, randomUUID } from "node:crypto";
import { mkdir, readFile, rename, writeFile } from "node:fs/promises";
import { dirname } from "node:path";
import type { SaidWord } from "./person/voice.ts";

/** An MP3 file, and when each word of the text is heard in it. A better voice will say what a stand-in has said. */
export type Recording = { sound: Buffer; words: SaidWord[]; isStandIn?: boolean };

/**
 * Behind the sound, where players pass over it, stand the words, their length and a seal: what a crash or a bad disk has
 * changed is made anew.
 */
const sealOf = (file: Uint8Array) => createHash("sha256").update(file).digest().subarray(0, 16);
const sealBytes = 16;
const lengthBytes = 4;

export async function readKept(file: string): Promise<Recording | undefined> {
  const kept = await readFile(file).catch(() => undefined);
  if (!kept || kept.length <= sealBytes + lengthBytes) return undefined;
  const whole = kept.subarray(0, -sealBytes);
  if (!sealOf(whole).equals(kept.subarray(-sealBytes))) return undefined;
  const wordsEnd = whole.length - lengthBytes;
  const wordsStart = wordsEnd - whole.readUInt32LE(wordsEnd);
  const words = JSON.parse(whole.toString("utf8", wordsStart, wordsEnd)) as SaidWord[];
  return { sound: whole.subarray(0, wordsStart), words };
}

/** Renamed when complete, since another server process may read it at the same moment. */
export async function keep(file: string, { sound, words }: Recording) {
  const written = Buffer.from(JSON.stringify(words));
  const length = Buffer.alloc(lengthBytes);
  length.writeUInt32LE(written.length);
  const whole = Buffer.concat([sound, written, length]);
  const part = `${file}.${randomUUID()}`;
  await mkdir(dirname(file), { recursive: true });
  await writeFile(part, Buffer.concat([whole, sealOf(whole)]));
  await rename(part, file);
}
