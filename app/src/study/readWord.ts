import type { ExampleSentence, PersonalExamples, PhonicsSegment, WordRecord, WordRow } from "@velmo/protocol";
import { parseJsonList } from "../core/json";

/** A syllable in the recording that speaks the word piece by piece: its key, start and duration. */
export type SyllableTiming = { t: string; s: number; d: number };

type ReadFields = {
  sentences: ExampleSentence[];
  wordExplain: string[];
  tranMemo: string[];
  translation: string[];
  trans: string[];
  phonics: PhonicsSegment[];
  ukAudioSplit: SyllableTiming[];
  usAudioSplit: SyllableTiming[];
  /** "label:form" */
  shitai: string[];
};
/** What is known about a word, with the texts that hold JSON read. */
export type Word = Omit<WordRecord, keyof ReadFields> & ReadFields & { personalExamples?: PersonalExamples };

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && !Array.isArray(value);
const texts = (value: unknown) => parseJsonList(value).filter((entry): entry is string => typeof entry === "string");

/** The entries of a JSON list that have a text in each of these fields. */
export function recordsWith<T>(value: unknown, ...fields: (keyof T & string)[]): T[] {
  return parseJsonList(value).filter(
    (entry) => isRecord(entry) && fields.every((field) => typeof entry[field] === "string" && entry[field].trim()),
  ) as T[];
}

/** Entries that nobody could use are left out, and what a list leaves out is empty, so that no page has to ask. */
export function readWord<R extends WordRow & Partial<WordRecord>>(record: R): Omit<R, keyof ReadFields> & ReadFields {
  const inWord = (at: unknown) => Number.isInteger(at) && (at as number) >= 0 && (at as number) < record.word.length;
  return {
    ...record,
    sentences: recordsWith<ExampleSentence>(record.sentences, "sentence"),
    wordExplain: texts(record.wordExplain),
    tranMemo: texts(record.tranMemo),
    translation: texts(record.translation),
    trans: texts(record.trans),
    phonics: (parseJsonList(record.phonics) as PhonicsSegment[]).filter(
      (part) => Array.isArray(part.position) && part.position.length > 0 && part.position.every(inWord),
    ),
    splitWord: record.splitWord || record.word,
    ukAudioSplit: recordsWith<SyllableTiming>(record.ukAudioSplit, "t"),
    usAudioSplit: recordsWith<SyllableTiming>(record.usAudioSplit, "t"),
    shitai: texts(record.shitai),
  };
}
