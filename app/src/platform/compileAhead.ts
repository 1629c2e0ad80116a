/*
 * Loads a page's modules in a thread of its own: the browser keeps what it made of them, and spares the page that work when
 * it opens. One that needs a page around it fails here, which is all the same.
 */
addEventListener("message", async ({ data }: MessageEvent<string[]>) => {
  for (const module of data) await import(/* @vite-ignore */ module).catch(() => undefined);
  postMessage("compiled");
  close();
});
