/**
 * What half a year with the app is worth: forty learners of different diligence, memory and luck, each under three rules
 * of reviewing. They forget by another model than the one that plans (Pavlik and Anderson's: each meeting leaves a trace
 * that fades the faster, the fresher the word still was), so a rule can't win by agreeing with itself:
 * node --import tsx server/bench/memory.ts
 */
import { addDays } from "../src/areas/study/days.ts";
import { fsrs } from "ts-fsrs";
import { afterAnswer, forgotten, models, neverMet, nextReview, type Memory } from "../src/areas/study/schedule.ts";
import { newWordsOf, reviewsOf, type StudyDay } from "../src/areas/study/load.ts";

const learners = 40;
const days = 180;
const bookWords = 1500;
const firstDay = "2026-01-01";

/** The same numbers in every run. */
function dice(seed: number) {
  let state = seed * 7919 + 1;
  const roll = () => (state = (state * 48_271) % 2_147_483_647) / 2_147_483_647;
  for (let warm = 0; warm < 8; warm++) roll();
  return roll;
}

/** How one learner keeps one word. Times are in days; a night counts less than it lasts. */
class Trace {
  private readonly meetings: { on: number; fades: number }[] = [];
  private readonly ease: number;
  constructor(ease: number) {
    this.ease = ease;
  }
  private strength(day: number) {
    let sum = 0;
    for (const { on, fades } of this.meetings) sum += Math.max(day - on, 0.02) ** -fades;
    return Math.log(sum);
  }
  meet(day: number) {
    const before = this.meetings.length ? this.strength(day) : -Infinity;
    this.meetings.push({ on: day, fades: 0.12 * Math.exp(before) + 0.3 - this.ease });
  }
  recalls(day: number) {
    return this.meetings.length ? 1 / (1 + Math.exp((-0.6 - this.strength(day)) / 0.28)) : 0;
  }
}

type Person = { newADay: number; diligence: number; patience: number; ease: number; away: number };
function personOf(number: number): Person {
  const roll = dice(number + 100);
  return {
    newADay: [5, 8, 10, 10, 15][number % 5]!,
    diligence: 0.55 + 0.45 * roll(),
    patience: 30 + Math.floor(roll() * 90),
    ease: 0.06 * (roll() - 0.5),
    away: 50 + Math.floor(roll() * 60),
  };
}

type Word = { trace: Trace; memory: Memory; dueOn: string | null; sm2: { step: number; wait: number; ease: number } };
type Rule = {
  /** What is due in the order to ask it, and how many new words come along. */
  today: (due: Word[], day: string, behind: StudyDay[], newADay: number) => { reviews: Word[]; news: number };
  answered: (word: Word, isRight: boolean, isQuick: boolean, day: string) => void;
};

const spaced = (word: Word, isRight: boolean, isQuick: boolean, day: string) => {
  word.memory = afterAnswer(word.memory, isRight ? (isQuick ? 5 : 3) : 1, day);
  word.dueOn = nextReview(word.memory, models.spaced);
};
const nineOfTen = fsrs({ enable_short_term: false });
const longestDue = (due: Word[]) => due.toSorted((a, b) => (a.dueOn! < b.dueOn! ? -1 : 1));

const rules: Record<string, Rule> = {
  "spread over the days": {
    today(due, day, behind, newADay) {
      const room = reviewsOf(behind, newADay);
      return {
        reviews: due.toSorted((a, b) => forgotten(b.memory, day) - forgotten(a.memory, day)).slice(0, room),
        news: newWordsOf(newADay, due.length, room),
      };
    },
    answered: spaced,
  },
  "all at once, as until today": {
    today: (due, _day, _behind, newADay) => ({ reviews: longestDue(due), news: newADay }),
    answered(word, isRight, isQuick, day) {
      const isFirst = word.memory.learnedOn === null;
      spaced(word, isRight, isQuick, day);
      if (!isFirst) word.dueOn = addDays(day, nineOfTen.next_interval(word.memory.stability!, 0));
    },
  },
  "SM-2": {
    today: (due, _day, _behind, newADay) => ({ reviews: longestDue(due), news: newADay }),
    answered(word, isRight, isQuick, day) {
      const { sm2 } = word;
      const quality = isRight ? (isQuick ? 5 : 4) : 1;
      sm2.ease = Math.max(1.3, sm2.ease + 0.1 - (5 - quality) * (0.08 + (5 - quality) * 0.02));
      sm2.step = isRight ? sm2.step + 1 : 0;
      sm2.wait = sm2.step <= 1 ? 1 : sm2.step === 2 ? 6 : Math.round(sm2.wait * sm2.ease);
      word.dueOn = addDays(day, sm2.wait);
    },
  },
};

function live(person: Person, number: number, rule: Rule) {
  const roll = dice(number + 1);
  const words: Word[] = [];
  const behind: StudyDay[] = [];
  let answers = 0;
  let rights = 0;
  let afterAway = 0;
  for (let day = 0; day < days; day++) {
    // The same days for every rule, however many words each of them asks.
    const comes = dice(number * 1000 + day)() < person.diligence;
    const isAway = day >= person.away && day < person.away + 7;
    if (!comes || isAway) continue;
    const today = addDays(firstDay, day);
    const due = words.filter((word) => word.dueOn && word.dueOn <= today);
    const plan = rule.today(due, today, behind.slice(-14), person.newADay);
    const usual = median(behind.slice(-14).map((one) => one.learned + one.reviewed));
    if (day >= person.away + 7 && !afterAway) afterAway = (plan.reviews.length + plan.news) / usual;
    const reviews = plan.reviews.slice(0, person.patience);
    const news = Math.min(plan.news, bookWords - words.length, Math.max(0, person.patience - reviews.length));
    for (const word of reviews) {
      const chance = word.trace.recalls(day);
      const isRight = roll() < chance;
      if (isRight) rights++;
      rule.answered(word, isRight, isRight && roll() < 0.5 * chance ** 6, today);
      word.trace.meet(day);
      answers++;
    }
    for (let met = 0; met < news; met++) {
      const word: Word = {
        trace: new Trace(person.ease + 0.08 * (roll() - 0.5)),
        memory: neverMet,
        dueOn: null,
        sm2: { step: 0, wait: 0, ease: 2.5 },
      };
      word.trace.meet(day);
      word.trace.meet(day + 0.01);
      rule.answered(word, true, false, today);
      words.push(word);
      answers++;
    }
    behind.push({ learned: news, reviewed: reviews.length });
  }
  const known = words.reduce((sum, word) => sum + word.trace.recalls(days), 0);
  return {
    answers,
    rights,
    known,
    met: words.length,
    afterAway,
    most: Math.max(...behind.map((d) => d.learned + d.reviewed)),
  };
}

function median(values: number[]) {
  const sorted = values.toSorted((a, b) => a - b);
  return sorted[Math.floor(sorted.length / 2)] ?? 0;
}
const sum = (values: number[]) => values.reduce((a, b) => a + b, 0);

const results = Object.entries(rules).map(([name, rule]) => {
  const lives = Array.from({ length: learners }, (_, number) => live(personOf(number), number, rule));
  const answers = sum(lives.map((life) => life.answers));
  const known = sum(lives.map((life) => life.known));
  return {
    rule: name,
    "words met": Math.round(sum(lives.map((life) => life.met)) / learners),
    "known on day 180": Math.round(known / learners),
    answers: Math.round(answers / learners),
    right: Number((sum(lives.map((life) => life.rights)) / (answers - sum(lives.map((life) => life.met)))).toFixed(2)),
    "answers per known word": Number((answers / known).toFixed(2)),
    "first day after a week away, times the usual": Number(Math.max(...lives.map((life) => life.afterAway)).toFixed(2)),
  };
});
console.table(results);
