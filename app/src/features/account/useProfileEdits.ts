import type { UserProfile } from "@velmo/protocol";
import { onScopeDispose, ref, type Ref } from "vue";
import { useAppSettingStore } from "../../core/appSetting";
import { sendVerificationCode, updateUserInfo } from "../../core/calls/accounts";
import { confirmDialog, promptDialog, showToast } from "../../platform/dialogs";
import { openOver } from "../../platform/pages/over";
import AvatarSheet from "./AvatarSheet.vue";
import PhoneDialog from "./PhoneDialog.vue";
import SubAccountsSheet from "./SubAccountsSheet.vue";
import { useCountdown } from "./useCountdown";

/** What a learner changes about herself: face, name, phone, sub-accounts. */
export function useProfileEdits(profile: Ref<UserProfile | undefined>, load: () => Promise<void>) {
  const countdown = useCountdown();

  const set = ref(0);
  const chooseAvatar = () =>
    openOver(AvatarSheet, () => ({
      set: set.value,
      "onUpdate:set": (next: number) => (set.value = next),
      chosen: profile.value?.headPortrait,
      onChanged: (address: string) => (profile.value!.headPortrait = address),
    }));

  async function rename() {
    const typed = await promptDialog({
      title: "修改名字",
      value: profile.value?.nickname,
      placeholder: "输入新昵称",
      maxLength: 15,
      confirm: "保存名字",
    });
    if (typed === undefined) return;
    const nickname = typed.trim();
    if (!nickname) return showToast("🍄昵称不能为空");
    await updateUserInfo({ nickname });
    profile.value!.nickname = nickname;
    showToast("修改昵称成功😆");
  }

  async function changePhone() {
    const bound = profile.value?.mobile;
    if (!bound) return openOver(PhoneDialog, () => ({ countdown, onChanged: load }));
    const text = "先解绑旧手机号，再绑定新的手机号";
    if (!(await confirmDialog({ title: "修改手机号", text, cancel: "返回", confirm: "继续修改" }))) return;
    await sendVerificationCode({ mobile: profile.value!.mobileBack, codeType: 2 });
    showToast("已发送解绑验证码");
    openOver(PhoneDialog, () => ({ bound, countdown, onChanged: load }));
  }

  const openSubAccounts = () => openOver(SubAccountsSheet, () => ({ profile: profile.value!, onChanged: load }));

  /** Once on each phone: an account without a number is lost with its browser. */
  const setting = useAppSettingStore();
  let reminder: ReturnType<typeof setTimeout> | undefined;
  onScopeDispose(() => clearTimeout(reminder));
  function remindOfPhone() {
    if (!profile.value || profile.value.source || profile.value.mobile || !setting.showBindMobile) return;
    setting.showBindMobile = false;
    reminder = setTimeout(changePhone, 1000);
  }

  return { chooseAvatar, rename, changePhone, openSubAccounts, remindOfPhone };
}
