import type { WordRecord } from "@velmo/protocol";
import { parseJsonList, parseJsonValue } from "../../../core/json";
import { isRecord } from "../../../study/readWord";

export type Bilingual = { english: string; chinese: string };
export type Sense = Bilingual & { examples: Bilingual[] };
/** What a dictionary says about a word as one part of speech. */
export type Entry = { pos: string; forms: string; senses: Sense[] };

const textOf = (value: unknown) => (typeof value === "string" ? value.trim() : "");
const firstOf = (value: unknown) => textOf(Array.isArray(value) ? value[0] : value);
const records = (value: unknown) => parseJsonList(value).filter(isRecord);
const hasText = ({ english, chinese }: Bilingual) => Boolean(english || chinese);

/** The children's dictionary: for each part of speech its forms and meanings. */
export function childrensEntries(oxford: string): Entry[] {
  const entry = parseJsonValue(oxford);
  return records(isRecord(entry) ? entry.posList : []).map((part) => {
    const forms = records(part.inf);
    return {
      pos: firstOf(part.pos),
      forms: [textOf(forms[0]?.type), ...forms.map(({ content }) => textOf(content))].filter(Boolean).join(" "),
      senses: records(part.meaning).map((sense) => ({
        english: firstOf(sense.en),
        chinese: textOf(sense.cn),
        examples: records(sense.example)
          .map((example) => ({ english: firstOf(example.en), chinese: textOf(example.cn) }))
          .filter(hasText),
      })),
    };
  });
}

/** The large dictionary: one meaning after another. */
export const fullEntries = (collins: string): Entry[] =>
  records(collins).map((sense) => ({
    pos: textOf(sense.posp),
    forms: "",
    senses: [
      {
        english: textOf(sense.def),
        chinese: textOf(sense.tran),
        examples: records(sense.example)
          .map((example) => ({ english: textOf(example.ex), chinese: textOf(example.tran) }))
          .filter(hasText),
      },
    ],
  }));

/** How often a word was asked in exams, and in which sentences. Nothing for a word that never was. */
export function examsOf({ zk }: Pick<WordRecord, "zk">) {
  const exams = parseJsonValue(zk);
  if (!isRecord(exams)) return undefined;
  const { frequency, questionTypeInfo } = isRecord(exams.examInfo) ? exams.examInfo : {};
  return {
    level: textOf(exams.level),
    frequency: Number(frequency) || 0,
    questions: records(questionTypeInfo)
      .map(({ type, time }) => ({ type: textOf(type), times: Number(time) || 0 }))
      .filter(({ times }) => times > 0),
    sentences: records(exams.pastExamSents).map(({ en, zh, source }) => ({
      english: textOf(en),
      chinese: textOf(zh),
      source: textOf(source),
    })),
  };
}
