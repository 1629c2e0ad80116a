import { shallowRef } from "vue";
import { getCheckInWeek } from "../../../core/calls/study";
import { hasToken } from "../../../core/session";
import { onShow } from "../../../platform/pages/hooks";
import { formsOf } from "./formsOf";

type Words = { ids: ReadonlySet<number>; spelled: ReadonlySet<string> };
const today = shallowRef<Words>({ ids: new Set(), spelled: new Set() });

/** What she has learned and reviewed today is found again in every text, from when its page is shown. */
export function useTodaysWords() {
  onShow(async () => {
    if (!hasToken()) return;
    const { list } = await getCheckInWeek({}).catch(() => ({ list: [] })); // the text can be read without
    const { studyWords = [], reviewWords = [] } = list.find(({ current }) => current) ?? {};
    const words = [...studyWords, ...reviewWords];
    const spelled = new Set(words.flatMap(({ word }) => formsOf(word.toLowerCase())));
    today.value = { ids: new Set(words.map(({ id }) => id)), spelled };
  });
}

/** By its entry in the dictionary, or by its spelling where nobody has looked it up. */
export const isTodays = (text: string, id = 0) =>
  today.value.ids.has(id) || today.value.spelled.has(text.toLowerCase());
