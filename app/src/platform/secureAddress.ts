/** The app hands in how whoever is signed in gets a pass for the same server's other address. */
let askForPass = () => Promise.resolve("");
export const setPass = (ask: typeof askForPass) => void (askForPass = ask);

/** To the server's own page: what to tap differs between phones, and between servers. */
export async function openPhoneHelp() {
  const pass = isSecureContext ? "" : await askForPass().catch(() => "");
  location.assign(pass ? `/phone?pass=${pass}` : "/phone");
}
