import type { FriendEntry } from "@velmo/protocol";
import { ref, shallowRef } from "vue";

/*
 * What other parts of the page know of friends. The rest comes after the page, and lives in hub.ts.
 */

export const isOpen = ref(false);
/** How many requests and invitations wait for an answer. */
export const waiting = ref(0);

/** With whom she wants to race: the race's page opens with him chosen, and forgets him. */
export const opponent = shallowRef<FriendEntry>();
/** The race that she has just joined from a notice: the race's page opens it, and forgets it. */
export const joinedRace = ref("");
