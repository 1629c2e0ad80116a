import { getPass, loginByPass } from "./calls/accounts";
import { accountNumber, hasToken, saveToken } from "./session";

/** For the way to the secure address; nothing for a visitor. */
export const newPass = async () => (hasToken() ? (await getPass()).pass : "");

/** She has come from the plain address, where she is signed in. Whether that takes the place of somebody else here. */
export async function enterByPass() {
  const query = new URLSearchParams(location.search);
  const pass = query.get("pass") ?? "";
  query.delete("pass");
  const rest = String(query);
  history.replaceState(history.state, "", `${location.pathname}${rest && `?${rest}`}${location.hash}`);
  const before = accountNumber();
  const { tokenInfo, userNo } = await loginByPass({ pass });
  saveToken(tokenInfo, userNo);
  return before !== "" && before !== userNo;
}
