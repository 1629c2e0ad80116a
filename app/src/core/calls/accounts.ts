/*
 * Turns the server's paths for signing in, profiles, phone binding, wishes and help into typed
 * functions. Loading the module sends nothing; a request leaves when one of the functions is
 * called. Those made by callTo set no time limit of their own and leave failures to the caller.
 * Ending a session is the exception: it gives up after ten seconds and hands the error to
 * noteMistake, so signing out needn't wait on a good network.
 */
import { askQuietly } from "../apiClient";
import { noteMistake } from "../mistakes";
import { callTo } from "./callTo";

export const sendVerificationCode = callTo("/kq/seed/oauth/sendcode");
export const loginByMobile = callTo("/kq/seed/oauth/loginbymobile");
export const chooseSubAccount = callTo("/kq/seed/user/chooseuser");
/** Ends a session on the server too. Without a network it ends by itself, some months later. */
export const endSession = (refreshToken: string) =>
  askQuietly("/kq/seed/user/signout", { refreshToken }, { timeoutMs: 10_000 }).catch(noteMistake);
export const getPass = callTo("/kq/seed/user/pass");
export const loginByPass = callTo("/kq/seed/oauth/loginbypass");
export const getUserInfo = callTo("/kq/seed/user/info");
export const updateUserInfo = callTo("/kq/seed/user/updateUserInfo");
export const fetchInviteCode = callTo("/kq/phone/share/code");
export const getDailySentence = callTo("/kq/seed/daily/sentence");
export const sendFeedback = callTo("/kq/seed/user/feedback");
/** Deletes the account, its sub-accounts and all that they have learned. */
export const loginByWechatCode = callTo("/kq/seed/oauth/loginByWxApp");
/**
 * getPetChatStatus in pet.ts asks the same path, but with ignoreToken and a ten-second limit; a
 * change to its body or reply concerns both.
 */
export const getAppStatus = callTo("/kq/seed/user/app/status/v2");
export const deleteAccount = callTo("/kq/common/oauth/unbind");
export const getNotice = callTo("/kq/seed/user/pop");
export const loadAppStatus = callTo("/kq/seed/user/app/status/update");
/**
 * Binding lies under /kq/common/oauth and unbinding under /kq/seed/user, so neither path can be
 * derived from the other.
 */
export const bindMobile = callTo("/kq/common/oauth/bindMobile");
export const unbindMobile = callTo("/kq/seed/user/unbindMobile");
export const switchSubAccount = callTo("/kq/seed/user/updateattachuser");
export const getReferral = callTo("/kq/phone/share/proxy/users");
export const getWishState = callTo("/kq/seed/wish-pool/state");
export const claimWish = callTo("/kq/seed/wish-pool/claim");
export const cancelWishClaim = callTo("/kq/seed/wish-pool/cancel-claim");
export const postWishPool = callTo("/kq/seed/wish-pool/submit");
export const getHelpDesk = callTo("/kq/seed/user/helpdesk");
export const askForContact = callTo("/kq/wx/contact/intent");
