import { numberIn } from "@velmo/rules";
import { computed, ref } from "vue";
import { sendVerificationCode } from "../../core/calls/accounts";
import { useBusy } from "../../core/useBusy";
import { showToast } from "../../platform/dialogs";
import { isMobile, useMobile } from "./mobile";
import { useCountdown } from "./useCountdown";

/** A phone number and the codes that go to it. codeType 3: to sign in; 2: to bind it. */
export function useCodeSending(codeType: 2 | 3) {
  const phone = useMobile();
  const { busily } = useBusy();
  const countdown = useCountdown();
  const codeWentTo = ref("");
  /** Seconds until this number can get another code; 0 when it can. */
  const remaining = computed(() => (phone.value === codeWentTo.value ? countdown.remaining.value : 0));

  const sendCode = () =>
    busily(async () => {
      const mobile = phone.value;
      if (remaining.value) return;
      if (!isMobile(mobile)) return showToast("请检查手机号");
      const counts = (seconds: number) => {
        codeWentTo.value = mobile;
        countdown.start(seconds);
      };
      try {
        await sendVerificationCode({ mobile, codeType });
        counts(60);
      } catch (error) {
        // She has asked before, on a page that is gone, and is told how long to wait.
        const seconds = numberIn((error as Error).message, "codeSent");
        if (seconds) counts(seconds);
        throw error;
      }
    });

  return { phone, remaining, sendCode };
}
