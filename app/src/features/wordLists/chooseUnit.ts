import { hasOwnUnits } from "@velmo/rules";
import { addUserTag, getBookTagList, getUserTags, manageBookUnits } from "../../core/calls/books";
import { useRetries } from "../../core/useRetries";
import { ask } from "../../platform/pages/over";
import UnitChoice from "./UnitChoice.vue";

/** What a word can be filed under: a unit that the book has, or a name that it takes over when it is chosen. */
export type UnitName = { id: number; name: string; isInBook?: boolean };

export const named = ({ id, tag }: { id: number | string; tag: string }): UnitName => ({ id: Number(id), name: tag });

/** The names that a learner keeps for her books, without those that are there already. */
export async function keptNames(there: readonly UnitName[]) {
  const { list } = await getUserTags();
  return list.map(named).filter((kept) => !there.some(({ id, name }) => id === kept.id || name === kept.name));
}

function askUnit(read: () => Promise<UnitName[]>, create: (name: string) => Promise<unknown>) {
  return ask(UnitChoice, (choose: (unit: UnitName) => void) => ({ read, create, onChoose: choose }));
}

const createTag = (tag: string) => addUserTag({ tag });
/** A name for a new unit of a tag book. */
export const chooseNewUnit = (read: () => Promise<UnitName[]>) => askUnit(read, createTag);

/**
 * Where words go: a unit of this book of hers, or a new one. `from` is the key of the one in which they stand already.
 * Nothing when she thought better of it.
 */
export function chooseUnit(bookId: string, from?: string) {
  const isOther = ({ id }: { id: number | string }) => String(id) !== from;
  if (hasOwnUnits(bookId)) {
    const created = useRetries("unit");
    return askUnit(
      async () =>
        (await manageBookUnits({ bookId, kind: "word" })).units
          .filter(isOther)
          .map(({ id, name }) => ({ id, name, isInBook: true })),
      (name) =>
        created(`${bookId} ${name}`, (requestId) =>
          manageBookUnits({ bookId, kind: "word", action: "create", name, requestId }),
        ),
    );
  }
  return askUnit(async () => {
    const units = (await getBookTagList({ bookId })).tags.map((tag) => ({ ...named(tag), isInBook: true }));
    return [...units, ...(await keptNames(units))].filter(isOther);
  }, createTag);
}
