import { Refusal } from "../../http/refusal.ts";
import { openWorker, TookTooLong, TooBusy, type Asker } from "../worker.ts";
import type { Exercise, Judgement, Session } from "./engine/index.ts";
import { openModel, type ModelService } from "./outside.ts";

export type { Session };

export type Tutor = {
  /** Somebody opens a lesson: he takes some seconds to learn the dictionary. */
  prepare(): void;
  /** Reads a lesson and asks the first question. `before` is a talk on the same lesson, whose questions aren't asked again. */
  begin(asker: Asker, lesson: string, words: string[], before?: Session): Promise<Session>;
  /** Judges an option's id, or whatever she typed or said, and asks on. */
  answer(asker: Asker, session: Session, said: string): Promise<Session>;
  hint(asker: Asker, session: Session): Promise<Session>;
  finish(asker: Asker, session: Session): Promise<Session>;
  /** What a sentence of the lesson means, "" where nobody knows. */
  chineseOf(asker: Asker, session: Session, sentence: string): Promise<string>;
  stop(): Promise<void>;
};

export type Step =
  | { step: "begin"; lesson: string; words: string[]; before?: Session }
  | { step: "take"; session: Session; written: Exercise[] }
  | { step: "judge"; session: Session; said: string }
  | { step: "answer"; session: Session; said: string; judgement?: Judgement }
  | { step: "hint" | "finish"; session: Session }
  | { step: "translate"; session: Session; sentence: string };
export type Answered = { session?: Session; judgement?: Judgement; chinese?: string };

/**
 * He asks, judges and hints by himself. An outside language model, where there is one, writes questions of its own and
 * judges what is said in free words; whenever it is slow, fails or answers nonsense, he goes on without it.
 */
export function openTutor(service: ModelService): Tutor {
  const thread = openWorker<{ asked: Step }, Answered>(new URL("./tutorThread.ts", import.meta.url), 100, {
    limitMs: 20_000,
    restMs: 900_000,
  });
  const model = openModel(service);
  const ask = (asker: Asker, asked: Step) =>
    thread.ask({ asked }, { ...asker, quick: asked.step !== "begin" }).catch((error: Error) => {
      if (error instanceof TooBusy) throw new Refusal("现在找Gronu的人有点多，请稍后再试");
      throw error instanceof TookTooLong ? new Refusal("这篇课文太复杂了，请分成几段再试") : error;
    });
  const next = async (asker: Asker, asked: Step) => (await ask(asker, asked)).session!;
  return {
    prepare: thread.start,
    async begin(asker, lesson, words, before) {
      const session = await next(asker, { step: "begin", lesson, words, before });
      const written = session.question ? await model.questionsAbout(session) : [];
      return written.length ? next(asker, { step: "take", session, written }) : session;
    },
    async answer(asker, session, said) {
      if (!model.isThere) return next(asker, { step: "answer", session, said });
      // A tapped option, "B" and "I don't know" need nobody else's opinion.
      const { judgement: own } = await ask(asker, { step: "judge", session, said });
      const isPlain = !own || own.chosen || own.shrug || own.skip;
      const judgement = isPlain ? own : ((await model.judge(session, said)) ?? own);
      return next(asker, { step: "answer", session, said, judgement });
    },
    hint: (asker, session) => next(asker, { step: "hint", session }),
    finish: (asker, session) => next(asker, { step: "finish", session }),
    chineseOf: async (asker, session, sentence) =>
      (await ask(asker, { step: "translate", session, sentence })).chinese ?? "",
    stop: thread.stop,
  };
}
