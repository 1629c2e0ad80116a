import { Hitch } from "./hitch";
/**
 * Shows a PDF as soon as somebody has made it. Call it right from a tap: a browser refuses a window that comes later. A
 * phone without a viewer of its own gets the file in place of the page.
 */
export async function openPdfDocument(made: () => Promise<string>) {
  const view = window.open("", "_blank");
  try {
    const address = await made();
    // The new window would show a failure that this page knows nothing of.
    const isThere = await fetch(address, { method: "HEAD" }).then(
      ({ ok }) => ok,
      () => false,
    );
    if (!isThere) throw new Hitch("下载失败");
    if (view) view.location.href = address;
    else location.assign(address);
  } catch (error) {
    view?.close();
    throw error;
  }
}
