import { vi } from "vitest";

/** The little of a browser that the core needs, with a study server that answers as the test says. */
export function testBrowser(
  answer: (path: string, body: Record<string, unknown>, headers: Record<string, string>) => unknown,
) {
  const stored = new Map<string, string>();
  const storage = {
    getItem: (key: string) => stored.get(key) ?? null,
    // Each entry is also a property of the object itself, so that code which lists or reads keys
    // that way finds it.
    setItem: (key: string, value: string) =>
      void (stored.set(key, value), ((storage as Record<string, unknown>)[key] = value)),
    removeItem: (key: string) => void (stored.delete(key), delete (storage as Record<string, unknown>)[key]),
  };
  const sent: { path: string; text: string; body: Record<string, unknown>; headers: Record<string, string> }[] = [];
  vi.stubGlobal("localStorage", storage);
  vi.stubGlobal("addEventListener", () => {});
  vi.stubGlobal("navigator", { userAgent: "", language: "zh-CN" });
  vi.stubGlobal("document", { querySelector: () => null, querySelectorAll: () => [], createElement: () => ({}) });
  vi.stubGlobal("location", { search: "", hash: "" });
  vi.stubGlobal("history", { state: null, pushState() {}, replaceState() {} });
  vi.stubGlobal("matchMedia", () => ({ matches: false, addEventListener() {} }));
  vi.stubGlobal(
    "fetch",
    async (path: string, { body: text, headers }: { body: string; headers: Record<string, string> }) => {
      const body = JSON.parse(text) as Record<string, unknown>;
      sent.push({ path, text, body, headers });
      const reply = await answer(path, body, headers);
      // A test that needs a particular HTTP status hands in its own Response; other values, null
      // included, go out as JSON with status 200.
      return reply instanceof Response ? reply : Response.json(reply);
    },
  );
  return { sent, stored };
}

export const ok = (datas: unknown = null) => ({ status: 1001, datas });
