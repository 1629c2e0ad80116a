/** A drawing only draws. */
const canAct = /<(script|foreignObject|iframe)|\son\w+\s*=|javascript:/i;
const loaded = new Map<string, Promise<string>>();

/**
 * A drawing of our own server as its source, to stand in the page itself, where its parts can move. Nothing from
 * elsewhere is let in.
 */
export function ownDrawing(address: string): Promise<string> {
  if (!/^\/[\w-]+\/[\w-]+\.svg$/.test(address)) return Promise.reject(new Error(`not ours: ${address}`));
  const known = loaded.get(address);
  if (known) return known;
  const loading = fetch(address).then(async (answer) => {
    const drawing = answer.ok ? await answer.text() : "";
    if (!drawing.startsWith("<svg") || canAct.test(drawing)) throw new Error(`no drawing at ${address}`);
    return drawing;
  });
  loaded.set(address, loading);
  loading.catch(() => loaded.delete(address));
  return loading;
}
