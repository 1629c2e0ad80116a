/**
 * What the plan is worth to two kinds of child, each with forty learners of different luck, under the plan as it is and as
 * it was. The first forgets a third of her new words overnight. The second keeps them as Pavlik and Anderson found it: each
 * meeting leaves a trace that fades the faster, the fresher the word still was. Neither forgets by the model that plans, so a
 * plan can't win by agreeing with itself. They answer as the pages grade it: chosen and spelled right are five stars.
 * node --import tsx server/bench/memory.ts
 */
import { fsrs, Rating } from "ts-fsrs";
import { addDays, daysBetween } from "../src/areas/study/days.ts";
import {
  daysThatTell,
  forgetsMuch,
  inTurn,
  newWordsOf,
  reviewsOf,
  usualMinutes,
  wordsADay,
  type StudyDay,
} from "../src/areas/study/load.ts";
import { afterAnswer, forgotten, models, neverMet, nextReview, type Memory } from "../src/areas/study/schedule.ts";

const learners = 40;
const bookWords = 1500;
const newADay = 10;
const firstDay = "2026-01-01";
/** In seconds. A word that went wrong is shown, and comes back at the end. */
const takes = { right: 16, wrong: 40, new: 40 };

/** The same numbers in every run. */
function dice(seed: number) {
  let state = seed * 7919 + 1;
  const roll = () => (state = (state * 48_271) % 2_147_483_647) / 2_147_483_647;
  for (let warm = 0; warm < 8; warm++) roll();
  return roll;
}

/** One word in a child's head. Times are in days. */
type Kept = { chance: (day: number) => number; meet: (day: number, isRight: boolean) => void };

/** Two of three words outlive the first night. Each right answer makes a word last four times as long. */
function lostOvernight(day: number): Kept {
  let [strength, last] = [1, day];
  return {
    chance: (day) => (2 / 3) ** ((day - last) / strength),
    meet(day, isRight) {
      strength = isRight ? strength * 4 : Math.max(1, strength * 0.6);
      last = day;
    },
  };
}

function fadingTraces(day: number, roll: () => number): Kept {
  const ease = 0.14 * (roll() - 0.5);
  const meetings: { on: number; fades: number }[] = [];
  const strength = (day: number) =>
    Math.log(meetings.reduce((sum, { on, fades }) => sum + Math.max(day - on, 0.02) ** -fades, 0));
  function meet(day: number) {
    const before = meetings.length ? strength(day) : -Infinity;
    meetings.push({ on: day, fades: 0.12 * Math.exp(before) + 0.3 - ease });
  }
  meet(day);
  meet(day + 0.01);
  return { chance: (day) => 1 / (1 + Math.exp((-0.6 - strength(day)) / 0.28)), meet };
}

const children = { "forgets a third overnight": lostOvernight, "fading traces": fadingTraces };

type Word = { kept: Kept; memory: Memory; dueOn: string };
type Day = StudyDay & { right: number; seconds: number };
type Plan = {
  /** Which of the due words a day asks, and how many new ones come along. */
  today: (due: Word[], behind: Day[], today: string) => { reviews: Word[]; news: number };
  answered: (memory: Memory, star: number, day: string) => { memory: Memory; dueOn: string };
};

const average = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / (values.length || 1);

const asItIs: Plan = {
  today(due, behind, today) {
    const words = behind.reduce((sum, { learned, reviewed }) => sum + learned + reviewed, 0);
    const pace = words < 30 ? null : behind.reduce((sum, { seconds }) => sum + seconds, 0) / words;
    const held = wordsADay(behind, { dayCount: newADay, minutes: null }, pace);
    return {
      reviews: inTurn(due, (word) => forgotten(word.memory, today)).slice(0, reviewsOf(held, newADay)),
      news: newWordsOf(held, newADay, due.length, forgetsMuch(behind, addDays(today, -7))),
    };
  },
  answered(before, star, day) {
    const memory = afterAnswer(before, star, day);
    return { memory, dueOn: nextReview(memory, models.spaced)! };
  },
};

const alone = fsrs({ enable_short_term: false, request_retention: 0.85, maximum_interval: 90 });
/** Five stars were "easy", the model was believed at once, and only a usual day was a measure. */
const asItWas: Plan = {
  today(due, behind, today) {
    const sizes = behind.map(({ learned, reviewed }) => learned + reviewed).sort((a, b) => a - b);
    const room = Math.max(newADay * 2, Math.round((sizes[Math.floor(sizes.length / 2)] ?? 0) * 1.3) - 2);
    const mostLost = due.toSorted((a, b) => forgotten(b.memory, today) - forgotten(a.memory, today));
    return { reviews: mostLost.slice(0, room), news: due.length > room ? 2 : newADay };
  },
  answered(before, star, day) {
    const memory = afterAnswer(before, star, day);
    if (!before.learnedOn)
      return { memory: { ...memory, ...alone.next_state(null, 0, Rating.Good) }, dueOn: addDays(day, 1) };
    const known = { stability: before.stability!, difficulty: before.difficulty! };
    const grade = star < 3 ? Rating.Again : star === 5 ? Rating.Easy : Rating.Good;
    const next = alone.next_state(known, daysBetween(before.answeredOn!, day), grade);
    return { memory: { ...memory, ...next }, dueOn: addDays(day, alone.next_interval(next.stability, 0)) };
  },
};

function live(number: number, days: number, plan: Plan, meets: (day: number, roll: () => number) => Kept) {
  const roll = dice(number + 1);
  const words: Word[] = [];
  const behind: Day[] = [];
  for (let day = 0; day < days; day++) {
    // A week at his grandparents'.
    if (day >= 40 && day < 47) continue;
    const today = addDays(firstDay, day);
    const due = words.filter((word) => word.dueOn <= today);
    const { reviews, news } = plan.today(due, behind.slice(-daysThatTell), today);
    const done = { day: today, learned: 0, reviewed: 0, tested: 0, kept: 0, right: 0, seconds: 0 };
    for (const word of reviews) {
      const isRight = roll() < word.kept.chance(day);
      const isTested = word.memory.answeredOn !== word.memory.learnedOn;
      done.reviewed++;
      done.seconds += isRight ? takes.right : takes.wrong;
      if (isRight) done.right++;
      if (isTested) done.tested++;
      if (isTested && isRight) done.kept++;
      Object.assign(word, plan.answered(word.memory, isRight ? 5 : 1, today));
      word.kept.meet(day, isRight);
    }
    for (let left = Math.min(news, bookWords - words.length); left > 0; left--) {
      words.push({ kept: meets(day, roll), ...plan.answered(neverMet, 3, today) });
      done.learned++;
      done.seconds += takes.new;
    }
    behind.push(done);
  }
  const minutes = behind.map(({ seconds }) => seconds / 60);
  const reviewed = behind.reduce((sum, day) => sum + day.reviewed, 0);
  return {
    met: words.length,
    known: words.reduce((sum, word) => sum + word.kept.chance(days), 0),
    right: behind.reduce((sum, day) => sum + day.right, 0) / reviewed,
    minutes: average(minutes),
    longest: Math.max(...minutes),
  };
}

const table = [60, 180].flatMap((days) =>
  Object.entries(children).flatMap(([child, meets]) =>
    Object.entries({ "as it was": asItWas, "as it is": asItIs }).map(([name, plan]) => {
      const lives = Array.from({ length: learners }, (_, number) => live(number, days, plan, meets));
      const mean = (of: keyof (typeof lives)[0]) => average(lives.map((life) => life[of]));
      return {
        child,
        plan: name,
        day: days,
        met: Math.round(mean("met")),
        known: Math.round(mean("known")),
        "right reviews": Number(mean("right").toFixed(2)),
        "minutes a day": Number(mean("minutes").toFixed(1)),
        [`longest day (${usualMinutes})`]: Math.round(Math.max(...lives.map((life) => life.longest))),
      };
    }),
  ),
);
console.table(table);
