/*
 * Picks the way a story is told from its preview and supplies the wording, signs and stage order
 * that go with it. wayOf yields the key for most tables here, and the stage is the second key
 * where the wording changes along the story. Where a way has no entry of its own, guideOf and
 * introOf fall back to shared wording. The order of the stages is also logic: isAsking and the
 * study's moves from one stage to the next read positions in it.
 */
import type { ScenePreview, SceneStage } from "@velmo/protocol";

/** How a story is told: heard with closed eyes, explained to beginners, as a mission, or plainly. */
export type Way = "sound" | "guided" | "mission" | "classic";

/**
 * The schema version is checked first, so a preview without a mission, or with another schema, is
 * classic whatever else it holds. A heard story needs both the audio mode and the exact mental
 * story version; with the mode alone it is told as a mission.
 */
export function wayOf({ mission, mentalStory }: ScenePreview): Way {
  if (mission?.schemaVersion !== "mission-story-v4") return "classic";
  if (mission.experienceMode === "GUIDED_BEGINNER") return "guided";
  // Despite its name this holds the version string, or a falsy value when the mode differs, which
  // is why it is compared below.
  const isHeard = mission.experienceMode === "AUDIO_MENTAL_STORY" && mentalStory?.experienceVersion;
  return isHeard === "audio-mental-story-v1" ? "sound" : "mission";
}

/**
 * The order matters: the stage after an empty one is found by adding one to its index, so a new
 * stage must stand where it is reached.
 */
export const stages: SceneStage[] = [
  "PREVIEW",
  "EXPLORING",
  "CHECKPOINT",
  "RECONSTRUCTING",
  "TRANSFERRING",
  "COMPLETED",
];
export const stageLabels: Record<SceneStage, string> = {
  PREVIEW: "场景预览",
  EXPLORING: "探索故事",
  CHECKPOINT: "回忆检查",
  RECONSTRUCTING: "重建故事",
  TRANSFERRING: "迁移挑战",
  COMPLETED: "学习完成",
};
/** The stages that ask. */
export type AskingStage = "CHECKPOINT" | "RECONSTRUCTING" | "TRANSFERRING";
/**
 * Counts from CHECKPOINT, at index 2. PREVIEW and EXPLORING lie before it, and a stage that isn't
 * in the list has index -1, so none of them asks.
 */
export const isAsking = (stage: SceneStage): stage is AskingStage =>
  stages.indexOf(stage) >= 2 && stage !== "COMPLETED";

/**
 * Partial, so that looking up a composition without a label is typed as possibly undefined.
 */
export const compositionLabels: Partial<Record<string, string>> = {
  SEMANTIC_SCENE: "同主题场景",
  MISSION_ROUTE: "任务路线",
  MEMORY_PALACE: "记忆宫殿",
};

type Guide = [badge: string, title: string, text?: string];
const recallGuide: Guide = [
  "情节回忆",
  "跟着故事找回单词",
  "看人物、动作和地点，从今天故事的词中选出属于这个事件的英文。",
];
const inEnglishFirst = "建议先听英文；没听懂再听中文或打开中文线索。";
/**
 * Gaps are allowed except in practice for mission, which the other ways borrow from: a stage
 * removed there also disappears for classic.
 */
const guides: Record<Way, Partial<Record<SceneStage, Guide>>> = {
  sound: {
    PREVIEW: ["声音故事", "先完整听一遍，再开始回想", "不用看图，也不在故事中间答题。跟着地点和动作在脑中建立画面。"],
    EXPLORING: ["画面", "闭上眼，跟着声音移动", "先听中文建立画面，再把短英文放进同一个位置。"],
    CHECKPOINT: ["情节回想", "先想发生了什么，再想英文", "想不起来时再逐级加提示，不会一开始就给中文翻译和选项。"],
    RECONSTRUCTING: ["继续", "正在完成这一轮"],
    TRANSFERRING: ["继续", "正在保存学习结果"],
  },
  guided: {
    PREVIEW: ["轻松学", "先看懂，再记住", "中文先讲清小故事，英文只保留今天要学的词。"],
    EXPLORING: ["故事", "先听中文，再听短英文", "单词和中文意思会直接显示，不需要猜。"],
    CHECKPOINT: ["选一选", "看到中文，选出英文", "不用输入，不考故事顺序。"],
    RECONSTRUCTING: ["继续", "正在进入下一步"],
    TRANSFERRING: ["继续", "正在完成学习"],
  },
  mission: {
    PREVIEW: ["任务简报", "先看目标，再进入行动", "每个词都会成为推动任务的道具、行动、线索或阻碍。"],
    EXPLORING: ["行动", "理解事件，做出能改变路线的选择", inEnglishFirst],
    CHECKPOINT: recallGuide,
    RECONSTRUCTING: ["重建", "还原故事发生顺序", "按因果关系点击事件，不需要输入单词。"],
    TRANSFERRING: ["迁移", "把单词用到新情境", "这里不再照搬原故事，请根据新句意作答。"],
  },
  classic: {
    PREVIEW: ["玩法说明", "把单词放进故事里记", "先听懂故事，再凭情节回忆单词，最后换一个语境使用。"],
    EXPLORING: ["故事", "先听故事，理解发生了什么", inEnglishFirst],
  },
};
/**
 * Classic has no CHECKPOINT guide, for example, so it gets the mission's recallGuide. COMPLETED
 * has no entry in any way and gives undefined.
 */
export const guideOf = (way: Way, stage: SceneStage) => guides[way][stage] ?? guides.mission[stage];

export type Sign = "barrier" | "brain" | "door" | "film" | "moon" | "puzzle" | "siren" | "sprout" | "trophy";
const signs: Record<Sign, string> = {
  barrier: "🚧",
  brain: "🧠",
  door: "🚪",
  film: "🎬",
  moon: "🌙",
  puzzle: "🧩",
  siren: "🚨",
  sprout: "🌱",
  trophy: "🏆",
};
/**
 * Eager loading makes this a plain record from path to URL. Its keys are spelled like the pattern,
 * so signOf must build its path with the same prefix; a sign without a drawing would get an
 * undefined src.
 */
const drawings = import.meta.glob<string>("../../../art/things/*.svg", {
  query: "?url&no-inline",
  import: "default",
  eager: true,
});
/** A drawing with the sign that it stands for. */
export const signOf = (name: Sign) => ({ src: drawings[`../../../art/things/${name}.svg`], alt: signs[name] });

type Intro = { sign: Sign; title: string; text: string; button: string };
const plotIntros: Partial<Record<Way, Intro>> = {
  sound: {
    sign: "moon",
    title: "让故事在脑中再走一遍",
    text: "先凭事件和地点回想英文。只有想不起来时，才逐级增加义项、词形和选项。",
    button: "开始情节回想",
  },
  guided: {
    sign: "sprout",
    title: "来选几个刚学过的词",
    text: "看到中文提示，从选项中点英文。不用输入，也不用排列故事。",
    button: "开始选词",
  },
};
const intros: Record<AskingStage, Intro> = {
  CHECKPOINT: {
    sign: "brain",
    title: "闭上眼，走一遍刚才的路线",
    text: "接下来不做键盘填空。每一道题都会把你带回一个故事事件，请根据人物、动作和地点选出当时出现的英文。",
    button: "我想好了，进入故事",
  },
  RECONSTRUCTING: {
    sign: "puzzle",
    title: "故事被打乱了",
    text: "不要背句子，只要抓住“为什么发生、采取了什么行动、产生什么结果”，把事件重新连起来。",
    button: "开始重建故事",
  },
  TRANSFERRING: {
    sign: "door",
    title: "离开原故事，换个新场景",
    text: "最后把刚才记住的词放进新的地点、人物和动作里，确认你记住的是词义，而不是题目。",
    button: "进入新情境",
  },
};
/**
 * Only the checkpoint varies by way: sound gets the moon and guided the sprout, while mission and
 * classic fall through to the brain. In the later stages the way makes no difference.
 */
export const introOf = (way: Way, stage: AskingStage) => (stage === "CHECKPOINT" && plotIntros[way]) || intros[stage];

/** What stands before a story begins. */
export const previews: Record<Way, { sign: Sign; goal?: string; steps: string[]; note: string; start: string }> = {
  sound: {
    sign: "moon",
    goal: "先完整听完一段声音故事，中间不答题。",
    steps: ["跟着中文在脑中看见地点和动作", "把每句短英文放进固定位置", "听完整集后，再凭情节回想单词"],
    note: "插图不是必需的。建议戴耳机、闭上眼，让画面自己出现。",
    start: "开始完整播放",
  },
  guided: {
    sign: "sprout",
    goal: "中文先讲清楚，英文每句只学一个重点。",
    steps: ["先听中文，知道发生了什么", "看单词、中文和一句短英文", "最后只做简单选词题"],
    note: "没有排序题，也不用键盘输入。声音可在右上角调整。",
    start: "开始轻松学",
  },
  mission: {
    sign: "siren",
    steps: [
      "听懂事件，找到这幕的目标和障碍",
      "选择能推动剧情的任务要素",
      "根据因果关系重建整条路线",
      "只复习代表词和薄弱词",
    ],
    note: "查看答案只算接触，不会被当成掌握。声音可在右上角随时调整。",
    start: "开始探索",
  },
  classic: {
    sign: "film",
    steps: ["听英文和中文，理解连续故事", "根据故事情节回忆英文", "重排事件，重建故事路线", "在新情境里再次使用单词"],
    note: "查看答案只算接触，不会被当成掌握。声音可在右上角随时调整。",
    start: "开始探索",
  },
};

const plainSound = { english: "进入新的故事步骤时先读英文", chinese: "故事英文结束后播放中文帮助理解" };
/** What the two switches do. */
export const soundNotes: Record<Way, { english: string; chinese: string }> = {
  sound: { english: "每个心象画面的中文之后，播放短英文", chinese: "用中文引导地点、画面和动作" },
  guided: { english: "中文讲解后，朗读很短的英文", chinese: "先用中文讲清楚这一段" },
  mission: plainSound,
  classic: plainSound,
};
