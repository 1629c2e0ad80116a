import type {
  CompareOption,
  PersonalExamples,
  PracticeSentence,
  QuestionDetail,
  SentenceToken,
  WordRow,
} from "@velmo/protocol";
import { parseJsonList, parseJsonValue } from "../../core/json";
import { Hitch } from "../../platform/hitch";
import { remember } from "../../platform/remember";
import { isRecord, readWord, recordsWith } from "../../study/readWord";
import type { PracticeQuestion } from "./exercises/exercise";

/** What a kind of practice can't do without. */
export type Material = "options" | "sentence";

/** The word of the list as far as the run needs it. */
export type PracticeWordEntry = Pick<WordRow, "wordId" | "word"> & Partial<WordRow>;

/** Reads the texts that hold JSON. Entries that an exercise couldn't use are left out, so none has to ask. */
export function readQuestion(detail: QuestionDetail & { personalExamples?: PersonalExamples }): PracticeQuestion {
  const sentence = parseJsonValue(detail.sentence);
  const known = isRecord(sentence) ? (sentence as Partial<PracticeSentence>) : {};
  return {
    ...readWord(detail),
    compare: recordsWith<CompareOption>(detail.compare, "word", "trans").map((option) => ({
      ...option,
      right: isRight(option),
    })),
    sentence: {
      ...known,
      enContent: known.enContent ?? "",
      cnContent: known.cnContent ?? "",
      detail: recordsWith<SentenceToken>(known.detail, "text"),
    },
    splitPindu: recordsWith<{ spell: string }>(detail.splitPindu, "spell"),
  };
}
const isRight = ({ right }: { right?: unknown }) => right === true || right === 1 || right === "1";

/** The question for a word of the run; throws what the learner reads when it can't be asked. */
export function validateQuestionDetail(
  detail: QuestionDetail | null | undefined,
  entry: PracticeWordEntry,
  needs: readonly Material[],
): PracticeQuestion {
  if (!isRecord(detail)) throw new Hitch("题目详情暂时不可用，请重试");
  const id = detail.wordId ?? detail.id;
  if (id !== undefined && String(id) !== String(entry.wordId)) throw new Hitch("题目详情不匹配，请重试");
  const asked = { ...entry, ...detail, wordId: entry.wordId, id: entry.wordId };
  if (!asked.word?.trim()) throw new Hitch("题目缺少单词，请重试");

  const question = readQuestion(asked);
  const right = question.compare.filter((option) => option.right).length;
  if (needs.includes("options") && (question.compare.length < 2 || right !== 1))
    throw new Hitch("本题选项数据不完整，请重试");
  if (needs.includes("sentence") && !question.sentence.enContent.trim()) throw new Hitch("本题缺少例句，请重试");
  return question;
}

/** The questions of one run; the five used last stay. */
export const createQuestionDetails = (ask: (wordId: number) => Promise<PracticeQuestion>, capacity = 5) =>
  remember(ask, capacity);

/** One line of meaning from whatever a field holds: a text, a list, a record, or JSON of these. */
export function flattenMeaning(value: unknown): string {
  if (Array.isArray(value)) return value.map(flattenMeaning).filter(Boolean).join("；");
  if (isRecord(value))
    return [value.trans, value.cn, value.meaning, value.translation].map(flattenMeaning).find(Boolean) ?? "";
  if (typeof value !== "string") return "";
  const plain = value.replace(/<[^>]*>/g, "").trim();
  if (["undefined", "null"].includes(plain)) return "";
  return /^["[{]/.test(plain) ? flattenMeaning(parseJsonValue(plain)) : plain;
}

const meaningFields = ["trans", "cn", "meaning", "translation", "wordExplain", "tranMemo"];
export function getWordMeaning(word: object): string {
  const record = word as Record<string, unknown>;
  const own = meaningFields.map((field) => flattenMeaning(record[field])).find(Boolean);
  if (own) return own;
  const right = parseJsonList(record.compare).find((option) => isRecord(option) && isRight(option));
  return isRecord(right) ? flattenMeaning(right.trans) : "";
}
