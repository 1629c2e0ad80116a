import { shallowRef } from "vue";

/** Whether the learner sees something by now. Two dozen small pictures further down would make her wait for that. */
export const isFirstShown = shallowRef(false);
export const whenShown = () => requestAnimationFrame(() => setTimeout(() => (isFirstShown.value = true)));
