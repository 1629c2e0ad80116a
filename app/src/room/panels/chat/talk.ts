import refusals from "virtual:pet-lines/refusals";
import { computed, reactive, ref, shallowRef, watch } from "vue";
import { noteMistake, sentenceOf } from "../../../core/mistakes";
import { wantsStillness } from "../../../platform/appearance";
import { Hitch } from "../../../platform/hitch";
import { makeRoom } from "../../../platform/players";
import { readStored, writeStored } from "../../../platform/storage";
import { availableInteractionNames, performInteractionByName } from "../../actions";
import { closesWithBack } from "../../back";
import { roomEvents } from "../../events";
import { requestHost, nextRequestId } from "../../host";
import { chatAvailable, isResting, level, RESTING_HINT, showHint } from "../../page";
import { logActivity, petLevel, refreshRoom, roomState } from "../../state";
import { ensureReplyAudio, playReplyAudio, stopReplyAudio, stopVoice } from "../../voice";
import { forgetTurn, historyOf, keepTurn, readTurns, type ChatTurn } from "./kept";

/** A turn as it stands in the log. */
export type ShownTurn = ChatTurn & {
  key: string;
  /** So many signs of the answer have been typed; all of them, if nothing stands here. */
  typed?: number;
  /** He suggests that she studies. */
  studies?: boolean;
  /** About something that nobody else should read on this phone. */
  quiet?: boolean;
};
type Topic = "progress" | "mistakes";
export const topics: Record<Topic, string> = {
  progress: "我今天的新学和复习完成了吗？",
  mistakes: "用一句话引导我练一个错词吧。",
};

export const turns = ref<ShownTurn[]>([]);
export const isFolded = ref(false);
export const isFormOpen = ref(false);
export const draft = ref("");
export const isBusy = ref(false);
/** What stands under the log; `replay` offers to hear him again. */
export const status = shallowRef<{ text: string; replay?: () => void }>();
export const cannotKeep = ref(false);
const say = (text = "") => void (status.value = text ? { text } : undefined);
function sayBriefly(text: string) {
  const mine = (status.value = { text });
  setTimeout(() => status.value === mine && say(), 4000);
}

/** Why one can't talk with him now; empty when one can. */
export const chatGate = computed(() => {
  if (!chatAvailable.value) return refusals.chatClosed;
  if (isResting()) return RESTING_HINT;
  return level.value < 2 ? refusals.chatAfterHatching : "";
});
function isRefused() {
  if (chatGate.value) {
    showHint(""); // the same refusal may stand there, for another button
    sayBriefly(chatGate.value);
    isFormOpen.value = false;
  }
  return chatGate.value !== "";
}

let prefix = "";
/** Counts up with each message and each end: what comes later is only written down. */
let newest = 0;

/** Ends whatever is going on. What was said stays. */
export function reset() {
  newest++;
  stopReplyAudio();
  isBusy.value = false;
  endPress(true);
  listening.value = undefined;
  say();
  isFormOpen.value = false;
}
function follow() {
  const next = historyOf(roomState);
  if (next === prefix) return;
  reset();
  draft.value = "";
  prefix = next;
  turns.value = prefix ? readTurns(prefix) : [];
  unfold();
  // What was said at an earlier visit rests until they talk again, and his face is free.
  isFolded.value ||= Date.now() - (turns.value.at(-1)?.time ?? 0) > aVisitMs;
}
const aVisitMs = 30 * 60_000;
/** Open, unless she has folded it herself. */
function unfold() {
  isFolded.value = prefix !== "" && readStored(`${prefix}folded`) === true;
}
export function fold() {
  isFolded.value = !isFolded.value;
  if (prefix) writeStored(`${prefix}folded`, isFolded.value);
}

function keep({ key, time, text, answer }: ShownTurn) {
  cannotKeep.value = !keepTurn(prefix, key, { time, text, answer });
}
function forget(turn: ShownTurn) {
  forgetTurn(turn.key);
  turns.value = turns.value.filter(({ key }) => key !== turn.key);
}

export async function send(written: string, topic?: Topic) {
  const text = written.trim().slice(0, 500);
  if (isRefused() || !text || isBusy.value) return;
  if (!prefix) {
    await refreshRoom();
    follow();
    if (!prefix) return giveBack(text, "账号暂未同步，请稍后重试");
    if (isRefused() || isBusy.value) return;
  }
  stopReplyAudio();
  const history = turns.value.flatMap((turn) => (turn.answer ? [turn] : [])).slice(-3);
  const time = Date.now();
  const turn = reactive<ShownTurn>({ key: `${prefix}turn.${time}.${nextRequestId()}`, time, text });
  const whose = prefix;
  const mine = ++newest;
  isBusy.value = true;
  unfold();
  turns.value.push(turn);
  keep(turn);
  say("Zolu想了想…");
  try {
    const told = await requestHost("chat", {
      text,
      topic,
      history: history.flatMap((one) => [
        { role: "user" as const, text: one.text },
        { role: "assistant" as const, text: one.answer! },
      ]),
      actions: availableInteractionNames(),
      formStage: Math.min(3, petLevel()),
      speak: true,
    });
    if (!told.reply?.trim()) throw new Hitch("Zolu没能接上话，请再说一次");
    if (chatGate.value && !told.quiet) return; // whoever needs help gets it, also while he rests
    turn.answer = told.reply;
    turn.studies = told.studyReminder;
    turn.quiet = told.quiet;
    if (told.quiet) forgetTurn(turn.key);
    else if (whose === prefix) {
      keep(turn);
      // She has gone on to something else.
      turns.value = turns.value.filter(({ quiet }) => !quiet);
    } else keepTurn(whose, turn.key, { time, text, answer: told.reply });
    if (whose !== prefix) return;
    if (!told.diaryRecorded && petLevel() >= 2) logActivity("milestone", "chat");
    if (told.quiet) isFolded.value = false; // it isn't spoken, and stands nowhere else
    if (mine !== newest) return;
    say();
    stopVoice();
    if (told.action) void performInteractionByName(told.action);
    if (!told.quiet) speak(told.audio ? `data:audio/mpeg;base64,${told.audio}` : told.audioAt, mine);
    await type(turn, mine);
  } catch (error) {
    if (mine !== newest || chatGate.value) return;
    // It stands in the field again, and is sent from there.
    if (!turn.answer) forget(turn);
    giveBack(text, sentenceOf(error));
  } finally {
    if (mine === newest) isBusy.value = false;
  }
}
function giveBack(text: string, why: string) {
  say(why);
  draft.value ||= text;
  isFormOpen.value = true;
}

function speak(address: string | undefined, mine: number) {
  void playReplyAudio(address, (why) => {
    if (mine !== newest) return;
    if (why === "missing") return sayBriefly("这条回复暂时没能生成配音，可以先看文字");
    const replay = () => {
      if (mine !== newest || isRefused()) return;
      say();
      ensureReplyAudio();
      speak(address, mine);
    };
    status.value = { text: why === "blocked" ? "点一下听Zolu说话" : "播放失败，再试一次", replay };
  });
}

const typingMs = 28;
async function type(turn: ShownTurn, mine: number) {
  const length = [...turn.answer!].length;
  if (wantsStillness()) return;
  for (let typed = 0; typed < length; typed++) {
    turn.typed = typed;
    await new Promise((resolve) => setTimeout(resolve, typingMs));
    if (mine !== newest) break;
    if (chatGate.value && !turn.quiet) return;
  }
  turn.typed = undefined;
}

export function toggleForm() {
  if (isBusy.value || listening.value || isRefused()) return;
  isFormOpen.value = !isFormOpen.value;
  if (isFormOpen.value) unfold();
  say(isFormOpen.value ? "也可以按住「聊聊」说话" : "");
}
export function closeForm() {
  isFormOpen.value = false;
  say();
}
closesWithBack(() => isFormOpen.value, closeForm);
/** What she has written, or one of the two topics. */
export function submit(topic?: Topic) {
  const text = topic ? topics[topic] : draft.value;
  if (isRefused() || isBusy.value || listening.value || !text.trim()) return;
  ensureReplyAudio();
  if (!topic) draft.value = "";
  isFormOpen.value = false;
  void send(text, topic);
}

/** A press that lasts becomes a recording, and its end sends it; a short one is a tap. */
const pressMs = 280;
let press: { by: string | number; timer: ReturnType<typeof setTimeout>; id?: string } | undefined;
/** The request that waits for what she says. */
export const listening = ref<string>();
export const isRecording = ref(false);

export function beginPress(by: string | number) {
  if (press || isBusy.value || listening.value || isRefused()) return;
  ensureReplyAudio();
  stopReplyAudio();
  press = { by, timer: setTimeout(() => void listen(), pressMs) };
}
async function listen() {
  const id = nextRequestId();
  press!.id = listening.value = id;
  isRecording.value = true;
  isFormOpen.value = false;
  say("正在听，松开发送");
  // Or the microphone hears the tune of his room.
  const goOn = makeRoom();
  try {
    const { text } = await requestHost("listen", {}, id).finally(goOn);
    if (listening.value !== id) return;
    if (!text.trim()) throw new Hitch("没听清，再说一次吧");
    listening.value = undefined;
    endPress(true);
    await send(text);
  } catch (error) {
    if (listening.value !== id) return;
    listening.value = undefined;
    endPress(true);
    if (!isRefused()) giveBack("", sentenceOf(error));
  }
}
/** `by` is whose press ends; without one, any. */
export function endPress(isCancelled: boolean, by = press?.by) {
  if (!press || press.by !== by) return;
  const { id, timer } = press;
  clearTimeout(timer);
  press = undefined;
  isRecording.value = false;
  if (!id) return isCancelled ? undefined : toggleForm();
  if (!listening.value) return;
  if (isCancelled) listening.value = undefined;
  else ensureReplyAudio();
  say(isCancelled ? "已取消" : "正在听清你的话…");
  requestHost("release", { id, cancel: isCancelled }).catch(noteMistake); // it ends by itself then
}

/** As long as he may be talked with. */
watch(chatGate, (reason, before) => {
  reset();
  if (!reason && status.value?.text === before) say();
});
roomEvents.on("zolu-wallet", follow);
roomEvents.on("zolu-shop-route", reset);
roomEvents.on("zolu-welcome-open", reset);
document.addEventListener("visibilitychange", () => document.hidden && reset());
addEventListener("pagehide", reset);
addEventListener("keydown", ({ key, isComposing }) => {
  if (key !== "Escape" || isComposing) return;
  endPress(true);
  if (isFormOpen.value) closeForm();
});
follow();
