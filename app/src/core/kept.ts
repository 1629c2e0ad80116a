import { computed, effectScope, reactive, ref, watch, type Ref } from "vue";
import { onStoredElsewhere, readStored, writeStored } from "../platform/storage";
import { accountNumber } from "./session";

// Stores live as long as the app, whoever opens them first.
const forever = effectScope(true);

/** A record that survives restarts, the same in all tabs of the browser. A stored field of another kind than its default is not taken over. */
export function keptRecord<T extends object>(key: string, defaults: T): T {
  const stored = () =>
    Object.fromEntries(
      Object.entries(readStored<object>(key) ?? {}).filter(
        ([field, value]) => typeof value === typeof defaults[field as keyof T],
      ),
    );
  const record = reactive({ ...defaults, ...stored() }) as T;
  let taking = false;
  forever.run(() => watch(record, () => taking || writeStored(key, record), { deep: true, flush: "sync" }));
  onStoredElsewhere(key, () => {
    taking = true;
    Object.assign(record, stored());
    taking = false;
  });
  return record;
}

/** A list that each learner has for herself: two accounts in one browser never see each other's. It begins as `first`. */
export function keptListOfLearner<T>(name: string, first: readonly T[] = []): Ref<T[]> {
  const lists = new Map<string, Ref<T[]>>();
  const listOf = (learner: string) => {
    const known = lists.get(learner);
    if (known) return known;
    const key = learnerKey(name, learner);
    const stored = readStored<T[]>(key);
    const list = ref(Array.isArray(stored) ? stored : [...first]) as Ref<T[]>;
    lists.set(learner, list);
    forever.run(() => watch(list, (value) => writeStored(key, value), { deep: true, flush: "sync" }));
    return list;
  };
  return computed({
    get: () => listOf(accountNumber()).value,
    set: (value) => void (listOf(accountNumber()).value = value),
  });
}

/** Another one after each change of the app: the file's name has a hash in it. Records of another build may lack what this one reads. */
const build = import.meta.url;
export const keepAnswer = (key: string, answer: unknown) => writeStored(key, { build, answer });
export function keptAnswer<T>(key: string) {
  const stored = readStored<{ build: string; answer: T }>(key);
  return stored?.build === build ? stored.answer : undefined;
}

/** The storage key of something that belongs to a learner: `learnerKey("drafts")`. */
export const learnerKey = (name: string, learner = accountNumber()) => `${name}:${learner || "guest"}`;
