import { writeFileSync } from "node:fs";
import type { Plugin } from "vite";

/** Code that is fetched when somebody wants it: characters of another script. */
const large = 300_000;

/** Builds what lets the app open without a network: `src/offline`, and all of the app's code in one file for it, with a list of its letters and short sounds. */
export function offline(): Plugin {
  return {
    name: "offline",
    apply: "build",
    buildStart() {
      this.emitFile({ type: "chunk", id: "/src/offline/main.ts", fileName: "offline.js" });
    },
    writeBundle({ dir }, bundle) {
      const texts: Record<string, string> = {};
      const others: string[] = [];
      for (const file of Object.values(bundle)) {
        const content = file.type === "chunk" ? file.code : file.source;
        if (content.length > large) continue;
        if (/\.(js|css|svg)$/.test(file.fileName)) texts[`/${file.fileName}`] = String(content);
        else if (/\.(woff2|wav)$/.test(file.fileName)) others.push(`/${file.fileName}`);
      }
      delete texts["/offline.js"];
      writeFileSync(`${dir}/offline.json`, JSON.stringify({ texts, others }));
    },
  };
}
