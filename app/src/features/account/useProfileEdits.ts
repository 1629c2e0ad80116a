/*
 * Opens the sheets and dialogs in which the learner edits her profile, and keeps the shown profile
 * in step. Avatar, name and unbinding are written straight into `profile`, while a newly bound
 * phone and sub-account changes go through `load`. The code sending, the avatar set and the last
 * unbinding code live here rather than in the dialogs, so they outlast a closed one.
 */
import type { UserProfile } from "@velmo/protocol";
import { onScopeDispose, ref, type Ref } from "vue";
import { useAppSettingStore } from "../../core/appSetting";
import { sendVerificationCode, updateUserInfo } from "../../core/calls/accounts";
import { promptAndSave } from "../../core/promptAndSave";
import { confirmDialog, showToast } from "../../platform/dialogs";
import { onHide } from "../../platform/pages/hooks";
import { openOver } from "../../platform/pages/over";
import AvatarSheet from "./AvatarSheet.vue";
import PhoneDialog from "./PhoneDialog.vue";
import SubAccountsSheet from "./SubAccountsSheet.vue";
import { useCodeSending } from "./useCodeSending";

/** What a learner changes about herself: face, name, phone, sub-accounts. */
export function useProfileEdits(profile: Ref<UserProfile | undefined>, load: () => Promise<void>) {
  const sending = useCodeSending(2);

  const set = ref(0);
  const chooseAvatar = () =>
    openOver(AvatarSheet, () => ({
      set: set.value,
      "onUpdate:set": (next: number) => (set.value = next),
      chosen: profile.value?.headPortrait,
      onChanged: (address: string) => (profile.value!.headPortrait = address),
    }));

  const rename = () =>
    promptAndSave(
      {
        title: "修改名字",
        value: profile.value?.nickname,
        placeholder: "输入新昵称",
        maxLength: 15,
        confirm: "保存名字",
      },
      async (typed) => {
        const nickname = typed.trim();
        // A name of spaces only is empty after trimming and never reaches the server.
        if (!nickname) {
          showToast("🍄昵称不能为空");
          return false;
        }
        await updateUserInfo({ nickname });
        // Written only after the server has taken it, so a failed request leaves the old name on
        // show.
        profile.value!.nickname = nickname;
        showToast("修改昵称成功😆");
        return true;
      },
    );

  /** Who closes the dialog and comes back has her code already, and would get no other one so soon. */
  const asked = { mobile: "", until: 0 };
  async function changePhone() {
    const bound = profile.value?.mobile;
    // Without a bound number there is nothing to undo, and the dialog for a new one opens
    // directly.
    if (!bound) return openOver(PhoneDialog, () => ({ sending, onChanged: load }));
    const text = "先解绑旧手机号，再绑定新的手机号";
    if (!(await confirmDialog({ title: "修改手机号", text, cancel: "返回", confirm: "继续修改" }))) return;
    const mobile = profile.value!.mobileBack;
    // Coming back after 30 seconds with the same number opens the dialog without another code;
    // after 60, or with another number, one is sent. A failed sending throws before `asked` is
    // set, so the next try sends again.
    if (asked.mobile !== mobile || asked.until < Date.now()) {
      await sendVerificationCode({ mobile, codeType: 2 });
      Object.assign(asked, { mobile, until: Date.now() + 60_000 });
      showToast("已发送解绑验证码");
    }
    const onChanged = () => {
      // The old number is gone from here on: if she closes the next dialog, changing her phone
      // starts at binding and asks for no second unbinding.
      profile.value!.mobile = "";
      openOver(PhoneDialog, () => ({ sending, onChanged: load }));
    };
    openOver(PhoneDialog, () => ({ bound, sending, onChanged }));
  }

  const openSubAccounts = () => openOver(SubAccountsSheet, () => ({ profile: profile.value!, onChanged: load }));

  /** Once on each phone: an account without a number is lost with its browser. */
  const setting = useAppSettingStore();
  let reminder: ReturnType<typeof setTimeout> | undefined;
  // Leaving the page within the second cancels the reminder, and `showBindMobile` stays set for
  // another time.
  onHide(() => clearTimeout(reminder));
  onScopeDispose(() => clearTimeout(reminder));
  function remindOfPhone() {
    if (!profile.value || profile.value.source || profile.value.mobile || !setting.showBindMobile) return;
    clearTimeout(reminder);
    reminder = setTimeout(() => {
      // Cleared when the reminder really comes up, not when it is planned.
      setting.showBindMobile = false;
      return changePhone();
    }, 1000);
  }

  return { chooseAvatar, rename, changePhone, openSubAccounts, remindOfPhone };
}
