import type { RaceGame } from "@velmo/protocol";
import { shallowRef } from "vue";
import { readStored, writeStored } from "../../../platform/storage";
import type { Wish } from "./races";

/** What she has chosen for a race. */
export type Choices = Wish & { game: RaceGame; bookId: string; raceId?: string };

const key = (account: string) => `velmo.zoluPet.lastRace.${encodeURIComponent(account)}`;
export const keepChoices = (account: string, choices: Choices) => writeStored(key(account), choices);
export const lastChoices = (account: string) => readStored<Choices>(key(account)) ?? undefined;

/** With these the next form opens, and forgets them. */
export const again = shallowRef<Partial<Choices>>();
