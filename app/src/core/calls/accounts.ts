import { apiClient } from "../apiClient";

/** codeType 3: login; 2: binding a phone. */
export const sendVerificationCode = (mobile: string, codeType: 2 | 3) => apiClient.post("/kq/seed/oauth/sendcode", { mobile, codeType });
export const getUserInfo = () => apiClient.post("/kq/seed/user/info", {});
/** Deletes the account, its sub-accounts and all that they have learned. */
export const deleteAccount = () => apiClient.post("/kq/common/oauth/unbind", {});
export const sendFeedback = (content: string) => apiClient.post("/kq/seed/user/feedback", { content });
