import { confirmDialog, dismissDialogs, type Confirmation } from "../platform/dialogs";
import { onBackPress, onHide, onUnload } from "../platform/pages/hooks";
import { zoluAddress } from "./art";

const thinking = zoluAddress("thinking");
const exits = {
  practice: { title: "退出本次练习？", cancel: "继续练习", confirm: "退出练习", picture: thinking },
  battle: { title: "退出本次挑战？", cancel: "继续挑战", confirm: "退出挑战", picture: thinking },
  import: { title: "退出导入？", text: "输入的内容还没有导入。", cancel: "继续编辑", confirm: "退出导入" },
  edit: { title: "退出编辑？", text: "调整还没有保存。", cancel: "继续编辑", confirm: "放弃调整" },
  scene: {
    title: "还没有保存场景",
    text: "退出后，这个场景不会加入场景记录。",
    cancel: "继续预览",
    confirm: "放弃并退出",
  },
  group: { title: "退出当前小组？", text: "退出后，你将不再是该小组成员。", cancel: "留在小组", confirm: "退出小组" },
  logout: {
    title: "退出当前账号？",
    text: "再次登录后，可以继续使用这个账号学习。",
    cancel: "保持登录",
    confirm: "退出登录",
  },
  lastLogout: {
    title: "退出当前账号？",
    text: "还没有绑定手机号，退出后将找不回学习记录",
    cancel: "保持登录",
    confirm: "退出登录",
  },
} satisfies Record<string, Confirmation>;
export type ExitKind = keyof typeof exits;

/** Leave or stay? True means leave; staying is the answer in yellow. */
export const confirmExit = (kind: ExitKind) => confirmDialog({ ...exits[kind], offer: "cancel" });

/**
 * Asks before a page is left whose work would be lost, whichever way back the learner takes. `hasWork` says whether
 * there is anything to lose now. A question that is open when the page goes is answered with staying.
 */
export function useExitGuard(kind: ExitKind, hasWork: () => boolean = () => true) {
  onBackPress(() => !hasWork() || confirmExit(kind));
  onHide(dismissDialogs);
  onUnload(dismissDialogs);
}

/** For a visitor who touches something that needs an account. True when she wants to sign in. */
export const inviteToSignIn = () =>
  confirmDialog({
    title: "登录后继续学习",
    text: "收藏进度、学习记录都帮你认真收好啦",
    confirm: "立即登录",
    cancel: "先逛逛",
    picture: zoluAddress("waving"),
  });
