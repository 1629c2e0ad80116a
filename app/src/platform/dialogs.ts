import { reactive, shallowRef } from "vue";

export type Confirmation = {
  title?: string;
  text?: string;
  /** Address of a drawing that stands over the title. */
  picture?: string;
  confirm?: string;
  /** Empty when there is nothing to decide, only to read. */
  cancel?: string;
  /** It stands low, so that what it is about stays in sight. */
  low?: boolean;
  /** It can't be undone: the way back is offered first. */
  danger?: boolean;
  /** The answer in yellow, when it isn't the usual one. */
  offer?: "confirm" | "cancel";
  /** The page below needs the answer to go on with what it is doing. */
  belongsToPage?: boolean;
};
export type Prompt = {
  title: string;
  text?: string;
  value?: string;
  placeholder?: string;
  maxLength?: number;
  confirm?: string;
};
export type Action = {
  text: string;
  /** Says in a word or two what that means. */
  note?: string;
  danger?: boolean;
  /** It holds now. */
  chosen?: boolean;
  /** What stands inside the `<svg>` of a small icon. */
  drawing?: string;
};
export type ToastIcon = "none" | "success";

type Question = { refuse: () => void } & (
  | ({ kind: "confirm"; agree: () => void } & Confirmation)
  | ({ kind: "prompt"; agree: (text: string) => void } & Prompt)
  | { kind: "actions"; title?: string; actions: Action[]; agree: (place: number) => void }
);

/** Asked one after another; the host shows the first. */
export const questions = reactive<Question[]>([]);
export const toast = shallowRef<{ text: string; icon: ToastIcon }>();
export const loading = shallowRef<string>();

const toastMs = 2000;
let ending: ReturnType<typeof setTimeout> | undefined;

/** One short message. It goes by itself and stops nobody. */
export function showToast(text: string, icon: ToastIcon = "none") {
  clearTimeout(ending);
  toast.value = { text, icon };
  ending = setTimeout(() => (toast.value = undefined), toastMs);
}

/** Says that something takes a while, until `hideLoading`. */
export function showLoading(text = "加载中") {
  loading.value = text;
}
export function hideLoading() {
  loading.value = undefined;
}

function ask<Answer, No>(no: No, question: (agree: (answer: Answer) => void, refuse: () => void) => Question) {
  return new Promise<Answer | No>((resolve) => questions.push(question(resolve, () => resolve(no))));
}

/** True when the learner agrees; closing it in any other way is a no. */
export function confirmDialog(asked: string | Confirmation): Promise<boolean> {
  const question = typeof asked === "string" ? { text: asked } : asked;
  return ask<true, false>(false, (agree, refuse) => ({
    kind: "confirm",
    title: "提示",
    confirm: "确定",
    cancel: "取消",
    ...question,
    agree: () => agree(true),
    refuse,
  }));
}

/** What the learner wrote, or nothing when she thought better of it. */
export function promptDialog(question: Prompt) {
  return ask<string, undefined>(undefined, (agree, refuse) => ({
    kind: "prompt",
    confirm: "确定",
    ...question,
    agree,
    refuse,
  }));
}

/** The place of the chosen line, from 0, or nothing. */
export function actionSheet(items: (string | Action)[], title?: string) {
  const actions = items.map((item) => (typeof item === "string" ? { text: item } : item));
  return ask<number, undefined>(undefined, (agree, refuse) => ({ kind: "actions", title, actions, agree, refuse }));
}

/** Answers everything that is being asked with a no. */
export function dismissDialogs() {
  for (const question of questions.splice(0)) question.refuse();
}
