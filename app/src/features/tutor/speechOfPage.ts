import { inject, provide, type InjectionKey } from "vue";
import type { TutorSpeech } from "./useTutorSpeech";

const key: InjectionKey<TutorSpeech> = Symbol("tutor's speech");

/** Every text on the page has a button that says it, by the page's one voice. */
export const shareSpeech = (speech: TutorSpeech) => provide(key, speech);
export const sharedSpeech = () => inject(key)!;
