import { statSync } from "node:fs";
import { fileURLToPath } from "node:url";
import type { ProxyOptions } from "vite";
import { petRoomAddress } from "../protocol/src/petBridge.ts";

const isFile = (place: string) =>
  statSync(fileURLToPath(new URL(`.${place}`, import.meta.url)), { throwIfNoEntry: false })?.isFile() ?? false;

/** Whatever isn't a file of the app comes from the server: calls, voices, pictures, documents. */
export function passOn(target: string): Record<string, ProxyOptions> {
  return {
    "^/": {
      target,
      bypass({ url = "/" }) {
        const path = decodeURI(url.split("?", 1)[0]!);
        if (path === petRoomAddress) return "/room.html";
        // What begins with "/@" or "/__" is the development server's own.
        const isOurs = path === "/" || /^\/(@|__)/.test(path) || isFile(path) || isFile(`/public${path}`);
        return isOurs ? url : undefined;
      },
    },
  };
}
