import { normalizeChoiceCount } from "@velmo/rules";
import { defineStore } from "pinia";
import { computed, toRefs, type ComputedRef } from "vue";
import type { Theme } from "../platform/appearance";
import { appearanceLabels, normalizeAppearanceMode, normalizeTheme, type AppearanceMode } from "./appearance";
import { normalizeFontLevel, type FontLevel } from "./fontLevel";
import { keptRecord } from "./kept";

/** What a fresh install starts with. */
const defaults = {
  /** British voice and phonetics; American when false. */
  isIpaUK: true,
  showPic: true,
  /** The compact word detail. */
  simple: false,
  /** Only what stands before the first "；" of a translation. */
  simpleTrans: false,
  /** The memory tip. */
  jiyi: true,
  advance: false,
  /** The account tab has yet to remind of binding a phone. */
  showBindMobile: true,
  /** Questions may be skipped. */
  jump: true,
  bigFont: false,
  showEnTrans: false,
  /** The meaning stays in view while a word is spelled. */
  showExplain: true,
  /** Sounds and haptics of keyboards and practice pages. */
  showClick: false,
  /** Words are cut into syllables. */
  showSplit: false,
  /** Study and review only the current book. */
  curBook: true,
  /** She has chosen that herself. */
  curBookChosen: false,
  /** On to the next question after a right choice. */
  autoJump: true,
  /** 1 normal, 2 with confusable keys. */
  isKbType: 1,
  wordHandwriting: false,
  /** 1: the options stay covered until the learner asks for them; 2: they are shown at once. */
  isShowHide: 1,
  /** 2 and above: the harder sentences. */
  senLevel: 1,
  /** 2: learning without spelling. */
  isShowSpell: 1,
  /** A wrong spelling counts as a wrong answer. */
  isSpellCalculate: true,
  /** The cloze exercise speaks the translation too. */
  wxtkSpeakCn: true,
  /** Distractors come from the same unit. */
  unitWordMix: false,
  choiceOptionCount: 4,
  mediaStudyFontLevel: "standard" as FontLevel,
  spellingReadEnglish: true,
  spellingReadChinese: false,
  sceneAutoPlayEnglish: true,
  sceneAutoPlayChinese: true,
  appearanceMode: "light" as AppearanceMode,
  systemTheme: "light" as Theme,
  appearancePreferenceInitialized: false,
};
type AppSettingState = typeof defaults;

/** Getters that give their field as it is. */
const readers = {
  isWordUK: "isIpaUK",
  isShowPic: "showPic",
  isSimpleTrans: "simpleTrans",
  isShowJiyi: "jiyi",
  isSplit: "showSplit",
  isCurBook: "curBook",
  kbType: "isKbType",
  showHide: "isShowHide",
  isSenLevel: "senLevel",
  showSpell: "isShowSpell",
  spellCalculate: "isSpellCalculate",
  isWxtkSpeakCn: "wxtkSpeakCn",
  isUnitWordMix: "unitWordMix",
  isSceneAutoPlayEnglish: "sceneAutoPlayEnglish",
  isSceneAutoPlayChinese: "sceneAutoPlayChinese",
} as const satisfies Record<string, keyof AppSettingState>;

/** Actions that store their argument as it is. */
const writers = {
  updateIpaUK: "isIpaUK",
  updateWordUK: "isIpaUK",
  updateShowPic: "showPic",
  updateSimple: "simple",
  updateSimpleTrans: "simpleTrans",
  updateJiyi: "jiyi",
  updateAdvance: "advance",
  updateBigFont: "bigFont",
  updateEnTrans: "showEnTrans",
  updateShowExplain: "showExplain",
  updateShowClick: "showClick",
  updateSplit: "showSplit",
  updateKbType: "isKbType",
  updateShowHide: "isShowHide",
  updateSenLevel: "senLevel",
  updateShowSpell: "isShowSpell",
  updateWxtkSpeakCn: "wxtkSpeakCn",
  updateSceneAutoPlayEnglish: "sceneAutoPlayEnglish",
  updateSceneAutoPlayChinese: "sceneAutoPlayChinese",
} as const satisfies Record<string, keyof AppSettingState>;

type Readers = { readonly [Name in keyof typeof readers]: ComputedRef<AppSettingState[(typeof readers)[Name]]> };
type Writers = { readonly [Name in keyof typeof writers]: (value: AppSettingState[(typeof writers)[Name]]) => void };

/** How this phone shows and practises; the study server keeps none of it. */
export const useAppSettingStore = defineStore("appSetting", () => {
  const setting = keptRecord("appSetting", defaults);
  const write = <Field extends keyof AppSettingState>(field: Field, value: AppSettingState[Field]) =>
    void (setting[field] = value);

  const mode = computed(() => normalizeAppearanceMode(setting.appearanceMode));

  return {
    ...toRefs(setting),
    ...(Object.fromEntries(
      Object.entries(readers).map(([name, field]) => [name, computed(() => setting[field])]),
    ) as unknown as Readers),
    ...(Object.fromEntries(
      Object.entries(writers).map(([name, field]) => [
        name,
        (value: AppSettingState[typeof field]) => write(field, value),
      ]),
    ) as unknown as Writers),

    updateCurBook(onlyThisBook: boolean) {
      Object.assign(setting, { curBook: onlyThisBook, curBookChosen: true });
    },
    /** Unless she says otherwise: whoever has words elsewhere, in a finished book for one, reviews them all. */
    followBooks(learnedElsewhere: boolean) {
      if (!setting.curBookChosen) setting.curBook = !learnedElsewhere;
    },

    isIpaUS: computed(() => !setting.isIpaUK),
    isWordUS: computed(() => !setting.isIpaUK),
    choiceOptionsCount: computed(() => normalizeChoiceCount(setting.choiceOptionCount)),
    updateChoiceOptionCount: (count: unknown) => write("choiceOptionCount", normalizeChoiceCount(count)),
    mediaStudySentenceFontLevel: computed(() => normalizeFontLevel(setting.mediaStudyFontLevel)),
    updateMediaStudyFontLevel: (level: unknown) => write("mediaStudyFontLevel", normalizeFontLevel(level)),

    effectiveTheme: computed(() => (mode.value === "system" ? normalizeTheme(setting.systemTheme) : mode.value)),
    appearanceModeLabel: computed(() => appearanceLabels[mode.value]),
    updateSystemTheme: (theme: unknown) => write("systemTheme", normalizeTheme(theme)),
    updateAppearanceMode(chosen: unknown) {
      setting.appearanceMode = normalizeAppearanceMode(chosen);
      setting.appearancePreferenceInitialized = true;
    },
    /** The first start is light whatever the system uses; "system" is a choice to be made. */
    initializeAppearance(systemTheme: unknown) {
      setting.systemTheme = normalizeTheme(systemTheme);
      setting.appearanceMode = setting.appearancePreferenceInitialized ? mode.value : "light";
      setting.appearancePreferenceInitialized = true;
    },
  };
});
