import { reactive, shallowRef } from "vue";

export type Confirmation = { title?: string; text?: string; confirm?: string; cancel?: string; danger?: boolean };
export type Prompt = { title: string; text?: string; value?: string; placeholder?: string; maxLength?: number; confirm?: string };
export type Action = { text: string; danger?: boolean };
export type ToastIcon = "none" | "success";

type Question =
  | ({ kind: "confirm"; answer: (yes: boolean) => void } & Confirmation)
  | ({ kind: "prompt"; answer: (text: string | undefined) => void } & Prompt)
  | { kind: "actions"; title?: string; actions: Action[]; answer: (place: number | undefined) => void };

/** Asked one after another; the host shows the first. */
export const questions = reactive<Question[]>([]);
export const toast = shallowRef<{ text: string; icon: ToastIcon }>();
export const loading = shallowRef<string>();

let convert = (text: string) => text;
/** Every text shown from here passes this, so that it stands in the learner's script. */
export function setTextConversion(conversion: (text: string) => string) {
  convert = conversion;
}
const converted = (text: string | undefined) => text && convert(text);

const toastMs = 2000;
let ending: ReturnType<typeof setTimeout> | undefined;

/** One short message. It goes by itself and stops nobody. */
export function showToast(text: string, icon: ToastIcon = "none") {
  clearTimeout(ending);
  toast.value = { text: convert(text), icon };
  ending = setTimeout(() => (toast.value = undefined), toastMs);
}

/** Says that something takes a while, until `hideLoading`. */
export function showLoading(text = "加载中") {
  loading.value = convert(text);
}
export function hideLoading() {
  loading.value = undefined;
}

function ask<Answer>(question: (answer: (answer: Answer) => void) => Question) {
  return new Promise<Answer>((resolve) => questions.push(question(resolve)));
}

/** True when the learner agrees; closing it in any other way is a no. */
export function confirmDialog(asked: string | Confirmation) {
  const { title = "提示", text, confirm = "确定", cancel = "取消", danger } = typeof asked === "string" ? { text: asked } : asked;
  return ask<boolean>((answer) => ({
    kind: "confirm",
    answer,
    title: convert(title),
    text: converted(text),
    confirm: convert(confirm),
    cancel: convert(cancel),
    danger,
  }));
}

/** What the learner wrote, or nothing when she thought better of it. */
export function promptDialog({ title, text, value, placeholder, maxLength, confirm = "确定" }: Prompt) {
  return ask<string | undefined>((answer) => ({
    kind: "prompt",
    answer,
    title: convert(title),
    text: converted(text),
    value,
    placeholder: converted(placeholder),
    maxLength,
    confirm: convert(confirm),
  }));
}

/** The place of the chosen line, from 0, or nothing. */
export function actionSheet(items: (string | Action)[], title?: string) {
  const actions = items.map((item) => (typeof item === "string" ? { text: item } : item)).map((item) => ({ ...item, text: convert(item.text) }));
  return ask<number | undefined>((answer) => ({ kind: "actions", answer, actions, title: converted(title) }));
}
/** In the script of the host's own words. */
export const inScript = (text: string) => convert(text);
