/** What the server tells the app in the page that it serves, such as a key that both must share. */
export const served = (name: string, otherwise: string) =>
  document.querySelector<HTMLMetaElement>(`meta[name="${name}"]`)?.content || otherwise;
