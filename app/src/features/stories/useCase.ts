/*
 * Loads a case with its gameplay and works out the one step that comes next. `nextStep` puts it
 * into words and `goOn` goes there; both test for the unlocked ending before `ready`, so a change
 * to one order belongs in the other too.
 */
import type { ThemeEpisodeCard, ThemeGameplay } from "@velmo/protocol";
import { computed, shallowRef } from "vue";
import { getGameplay, getStoryCase } from "../../core/calls/stories";
import { links } from "../../core/links";
import { noteMistake } from "../../core/mistakes";
import { useLoad } from "../../core/useLoad";
import { navigateTo } from "../../platform/pages/stack";
import { wordsOf } from "./kinds";
import { isPlayable, mayPlay } from "./playable";

/**
 * The hyphen matters: "x-ep-5" is an ending, "x-ep-15" isn't. `goOn` builds the ending's id by the
 * same pattern.
 */
export const isEnding = (episodeUid = "") => episodeUid.endsWith("-ep-5");

/** A case, how far she has come with it, and what comes next. */
export function useCase(caseUid: string) {
  /** None where it can't be had: the texts can be read all the same. */
  const gameplay = shallowRef<ThemeGameplay>();
  const {
    reply: story,
    state,
    refusal,
    load: ask,
  } = useLoad(async () => {
    const found = await getStoryCase({ caseUid });
    // Only a failing `getStoryCase` fails the load; a failing gameplay call is noted and the case
    // still shows.
    gameplay.value = isPlayable(found) ? await getGameplay({ caseUid }).catch(noteMistake) : undefined;
    return found;
  });
  let asked: Promise<void> | undefined;
  // Keeps the running request, so that `goOn` can wait for fresh gameplay.
  const load = () => (asked = ask());

  const nextStep = computed(() => {
    if (story.value && !isPlayable(story.value)) return "升级后继续";
    const { book, conclude, goOn: next } = wordsOf(story.value);
    if (!gameplay.value) return `查看${book}`;
    if (gameplay.value.endingUnlocked) return "阅读结局";
    return gameplay.value.ready ? conclude : next;
  });

  async function goOn() {
    // On a slow network she has come back from an episode before we know that it is done.
    await asked?.catch(noteMistake);
    if (!(await mayPlay(story.value!))) return;
    const { endingUnlocked, ready, challenges = [] } = gameplay.value ?? {};
    if (endingUnlocked) return read(`${caseUid}-ep-5`);
    if (ready) return navigateTo(links.themeDeduction({ caseUid }));
    // The first open task decides the episode; with none open, or no gameplay, she lands at the
    // clues.
    const next = challenges.find(({ completed }) => !completed);
    return next ? read(next.episodeUid) : navigateTo(links.themeClues({ caseUid }));
  }
  async function openEpisode({ episodeUid }: ThemeEpisodeCard) {
    if (!(await mayPlay(story.value!))) return;
    // Without gameplay nobody knows here whether the ending is sealed, so it opens like any other
    // episode.
    const isSealed = isEnding(episodeUid) && gameplay.value && !gameplay.value.endingUnlocked;
    return isSealed ? navigateTo(links.themeDeduction({ caseUid })) : read(episodeUid);
  }
  const read = (episodeUid: string) => navigateTo(links.themeReader({ episodeUid, caseUid, levelCode: "FIT" }));

  return { story, gameplay, state, refusal, load, nextStep, goOn, openEpisode };
}
