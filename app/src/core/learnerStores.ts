import { defineStore } from "pinia";
import { computed } from "vue";
import { keptListOfLearner } from "./kept";
import { accountNumber } from "./session";

/** Who is signed in. `userId` is the account's number, empty for a visitor: a key for what belongs to her. */
export const useUserStore = defineStore("user", () => ({ userId: computed(accountNumber) }));

/** What this learner has searched for, newest first. */
export const useSearchStore = defineStore("search", () => {
  const history = keptListOfLearner<string>("search");
  return {
    history: computed(() => history.value),
    hasHistory: computed(() => history.value.length > 0),
    updateSearch: (text: string) => void (history.value = [text, ...history.value.filter((known) => known !== text)]),
    clear: () => void (history.value = []),
  };
});
