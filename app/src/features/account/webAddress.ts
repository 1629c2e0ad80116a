/** Hosts whose pages may be shown inside the app, separated by blanks in the setting. */
const hosts = String(import.meta.env.VITE_WEB_HOSTS ?? "").split(" ");

/** The address if the app may show it: a page of our own server, or one over https from a listed host. */
export function allowedAddress(url: string | undefined, own = location.origin, listed = hosts): string | undefined {
  if (!url || !URL.canParse(url, own)) return undefined;
  const address = new URL(url, own);
  const ours = address.origin === own;
  return ours || (address.protocol === "https:" && listed.includes(address.host)) ? address.href : undefined;
}
