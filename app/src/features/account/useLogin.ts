import type { Login } from "@velmo/protocol";
import { ref } from "vue";
import { appEvents } from "../../core/appEvents";
import { chooseSubAccount, getAppStatus, loginByMobile, loginByWechatCode } from "../../core/calls/accounts";
import { links } from "../../core/links";
import { noteMistake } from "../../core/mistakes";
import { saveToken } from "../../core/session";
import { goOnWithWish } from "../../core/signedIn";
import { useBusy } from "../../core/useBusy";
import { showToast } from "../../platform/dialogs";
import { reLaunch } from "../../platform/pages/stack";
import { chatApp } from "../../platform/share";
import { readStored } from "../../platform/storage";
import { isMobile } from "./mobile";
import { useCodeSending } from "./useCodeSending";

export type SubAccount = "a" | "b";

/** From a phone number to the home: code, consent, and whose plan to open where an account has several. */
export function useLogin() {
  const { phone, remaining, sendCode } = useCodeSending(3);
  const code = ref("");
  const agreed = ref(false);
  /** Without her consent there is no login; the box shows where it is missing. */
  const misses = ref(false);
  const { busy, busily } = useBusy();
  /** The sub-accounts to choose from, once the main account is signed in. */
  const choice = ref<{ userNo: string; subAccounts: SubAccount[] }>();

  function hasAgreed() {
    misses.value = !agreed.value;
    if (misses.value) showToast("未勾选用户协议及隐私条款");
    return agreed.value;
  }

  const login = () =>
    busily(async () => {
      code.value = code.value.normalize("NFKC"); // as Chinese keyboards may write it
      if (!isMobile(phone.value) || !/^\d{4}$/.test(code.value)) return showToast("请输入正确的手机号和验证码");
      if (!hasAgreed()) return;
      // Chats take what follows a link for a part of it: "…inviteCode=WGLKLY，快来".
      const inviteCode = /^[\w-]{1,20}/.exec(readStored<string>("inviteCode") ?? "")?.[0];
      await welcome(await loginByMobile({ mobile: phone.value, securityCode: code.value, inviteCode }));
    });

  /** Inside a chat app, when the server can ask it whose code it is. */
  const hasChatLogin = ref(false);
  if (chatApp.signIn)
    void getAppStatus({ platform: "chat app" })
      .then((isOpen) => (hasChatLogin.value = isOpen))
      .catch(noteMistake);
  const loginByChat = () =>
    busily(async () => {
      if (!hasAgreed()) return;
      const permit = await chatApp.signIn!().catch(() => undefined); // she thought better of it
      if (permit) await welcome(await loginByWechatCode(permit));
    });

  async function welcome({ tokenInfo, userInfo }: Login) {
    saveToken(tokenInfo, userInfo.userNo);
    const subAccounts = [userInfo.userNoA && "a", userInfo.userNoB && "b"].filter(Boolean) as SubAccount[];
    if (subAccounts.length > 0) choice.value = { userNo: userInfo.userNo, subAccounts };
    else await goOn();
  }

  /** The main account is signed in already. */
  const choose = (subAccount?: SubAccount) =>
    busily(async () => {
      if (subAccount) {
        const userNo = choice.value!.userNo + subAccount;
        const { tokenInfo } = await chooseSubAccount({ userNo });
        saveToken(tokenInfo, userNo);
      }
      choice.value = undefined;
      await goOn();
    });

  return { phone, code, agreed, misses, busy, remaining, choice, sendCode, login, hasChatLogin, loginByChat, choose };
}

/** To what she wanted when she was asked to sign in, or else to her plan. */
async function goOn() {
  appEvents.emit("onLoginSuccess");
  if (!(await goOnWithWish())) await reLaunch(links.home());
}
