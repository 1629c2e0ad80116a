/*
 * Loads the signed-in learner's profile and offers copying her number, logging out and deleting
 * the account. Both ways out ask first and clear the token on this phone; only the deletion waits
 * for the server's consent before it does so.
 */
import { computed } from "vue";
import { openLoginPage } from "../../core/signedIn";
import { deleteAccount as deleteOnServer, endSession, getUserInfo } from "../../core/calls/accounts";
import { clearToken, hasToken, refreshToken } from "../../core/session";
import { reportFailure } from "../../core/showMessageToast";
import { useLoad } from "../../core/useLoad";
import { copyToClipboard } from "../../platform/clipboard";
import { confirmDialog, showToast } from "../../platform/dialogs";
import { chatApp } from "../../platform/share";
import { confirmExit } from "../../ui/exitGuard";

/** Who is signed in, and what she can do with her account. */
export function useAccount() {
  const { reply, state, load } = useLoad(() => getUserInfo(), "profile");
  const profile = computed(() => reply.value);

  async function copyNumber() {
    if (await copyToClipboard(profile.value?.userNo ?? "")) showToast("账号已复制");
  }

  async function logOut() {
    const { mobileBack = "", source } = profile.value ?? {};
    // While the profile isn't there, the ordinary question is asked; the other one needs a loaded
    // profile without `mobileBack` and `source`, and no chat sign-in.
    const hasWayBack = !profile.value || mobileBack || source || chatApp.signIn;
    if (!(await confirmExit(hasWayBack ? "logout" : "lastLogout"))) return;
    // The refresh token is read before it is cleared, and nobody waits for the reply, so a slow
    // server can't hold up the logout.
    void endSession(refreshToken());
    clearToken();
    await openLoginPage();
  }

  /** Who thinks better of it at the last question, or doesn't reach the server, is back at the notice. */
  async function deleteAccount() {
    const text =
      "注销前认真阅读以下重要提醒！\n1.注销后学习数据将清空且无法恢复。\n2.子账号、你创建的小组和自建词书会一起删除。";
    // A declined second question or a failed request leads round to the notice again; declining
    // the notice or losing the token ends the loop.
    while (
      hasToken() &&
      (await confirmDialog({ title: "注销账户须知", text, confirm: "注销", cancel: "暂不注销", danger: true }))
    ) {
      if (!(await confirmDialog({ text: "确定要注销账户吗?", danger: true }))) continue;
      try {
        await deleteOnServer();
        clearToken();
        showToast("注销成功");
      } catch (error) {
        reportFailure(error);
      }
    }
  }

  return { profile, state, load, copyNumber, logOut, deleteAccount };
}
