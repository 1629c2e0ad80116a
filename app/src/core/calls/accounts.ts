import { apiClient } from "../apiClient";

/** codeType 3: login; 2: binding a phone. */
export const sendVerificationCode = (mobile: string, codeType: 2 | 3) => apiClient.post("/kq/seed/oauth/sendcode", { mobile, codeType });
export const getUserInfo = () => apiClient.post("/kq/seed/user/info", {});
