/*
 * Keeps one task per key in a record that is loaded before and saved after each change. open
 * either hands back the unfinished task or starts another, and the remaining methods work on a key
 * that has been opened.
 */
import type { EventFields } from "@velmo/protocol";

export type EntryFields = Pick<EventFields, "practiceBookId" | "analyticsGroupId">;
/** One piece of study: an article read, a story's case. */
export type AnalyticsTask = {
  id: string;
  parentTaskId?: string;
  completed: boolean;
  entry: EntryFields;
  nextSequence?: number;
};
type Tasks = Record<string, AnalyticsTask>;
type Parts = { load: () => Tasks | undefined; save: (tasks: Tasks) => void; id: () => string };

const maxTasks = 200;

/** Remembers which tasks are open, so that coming back to one resumes it. */
export class AnalyticsTaskRegistry {
  private readonly parts: Parts;
  constructor(parts: Parts) {
    this.parts = parts;
  }

  open(key: string, forceNew: boolean, entry: EntryFields): AnalyticsTask & { resume: boolean } {
    const tasks = { ...this.parts.load() };
    const known = tasks[key];
    if (known && !known.completed && !forceNew) return { ...known, resume: true };
    // Reached for a new key, a completed task or a forced restart; in the last two the earlier
    // task's id becomes the parent.
    const task: AnalyticsTask = {
      id: this.parts.id(),
      ...(known && { parentTaskId: known.id }),
      completed: false,
      entry,
    };
    tasks[key] = task;
    // Keys that aren't whole numbers keep the order in which they were first added, so the 201st
    // pushes out the first. A task that replaces another under its key keeps the old place.
    const [oldest] = Object.keys(tasks);
    if (Object.keys(tasks).length > maxTasks) delete tasks[oldest!];
    this.parts.save(tasks);
    return { ...task, resume: false };
  }

  isOpen(key: string, id: string): boolean {
    const task = this.parts.load()?.[key];
    return task?.id === id && !task.completed;
  }

  complete(key: string) {
    this.change(key, (task) => (task.completed = true));
  }

  /** The number of the task's next stretch of progress. */
  nextSequence(key: string): number {
    return this.change(key, (task) => {
      const sequence = task.nextSequence ?? 0;
      task.nextSequence = sequence + 1;
      return sequence;
    });
  }

  /**
   * Needs a stored task under the key and throws without one. `how` alters the loaded task in
   * place, and saving makes that last.
   */
  private change<Result>(key: string, how: (task: AnalyticsTask) => Result): Result {
    const tasks = this.parts.load()!;
    const result = how(tasks[key]!);
    this.parts.save(tasks);
    return result;
  }
}
