import { readStored } from "../../platform/storage";

/** How a word is taken apart before it is said. */
export const PronunciationMode = { SPLIT: "split", PHONICS: "phonics", LETTERS: "letters" } as const;
export type PronunciationMode = (typeof PronunciationMode)[keyof typeof PronunciationMode];

const defaults = {
  /** The preset that she has chosen: 1 to 3. */
  curSetting: 1,
  pronunciationMode: PronunciationMode.SPLIT as PronunciationMode,
  /** What older records have in place of the mode: true for the letters. */
  playZimu: false,
  playTrans: true,
  playSentence: false,
  /** The example's Chinese. */
  playTrans2: false,
  playJiyi: false,
  /** 100 is "without end". */
  playTimes: 1,
  /** Milliseconds before each word. */
  intervalTime: 1000,
  /** Per cent. */
  playSpeed: 100,
};
export type WordPlayerConfig = typeof defaults;
export const playerConfigKey = "playerConfig";

/** Mode and `playZimu` say the same, whichever of them a record brings along. */
export function normalizePlayerConfig<Config extends object = Partial<WordPlayerConfig>>(given?: Config) {
  const { pronunciationMode, playZimu } = (given ?? {}) as Partial<WordPlayerConfig>;
  const mode =
    Object.values(PronunciationMode).find((known) => known === pronunciationMode) ??
    (playZimu === true ? PronunciationMode.LETTERS : PronunciationMode.SPLIT);
  return { ...given, pronunciationMode: mode, playZimu: mode === PronunciationMode.LETTERS } as Config &
    Pick<WordPlayerConfig, "pronunciationMode" | "playZimu">;
}

export function readPlayerConfig(): WordPlayerConfig {
  const stored = readStored(playerConfigKey);
  const known = typeof stored === "object" ? normalizePlayerConfig(stored as Partial<WordPlayerConfig>) : {};
  const config = { ...normalizePlayerConfig(defaults), ...known };
  return { ...config, playSpeed: config.playSpeed >= 50 ? Math.min(config.playSpeed, 200) : 100 };
}

export const presets = [
  { value: 1, picture: "👧", title: "基础模式", text: "单词+释义" },
  { value: 2, picture: "👩‍🎓", title: "进阶模式", text: "单词+例句" },
  { value: 3, picture: "🦸‍♀️", title: "超级模式", text: "完全定制" },
] as const;

/** What a preset switches on when it is chosen. */
export const presetSwitches = (preset: number) => {
  const withExample = preset !== 1;
  return {
    curSetting: preset,
    playTrans: true,
    playTrans2: withExample,
    playSentence: withExample,
    // Only the third shows how often each word is said.
    ...(preset !== 3 && { playTimes: 1, intervalTime: 1000 }),
  };
};
