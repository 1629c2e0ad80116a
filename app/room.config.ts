import vue from "@vitejs/plugin-vue";
import { defineConfig } from "vite";
import { chineseTemplates } from "./chineseTemplates.ts";
import { petContent } from "./petContent.ts";
import { preloadPicture } from "./preloadPicture.ts";

/** The pet's room is built after the app and beside it, so that neither page fetches what only the other needs. */
export default defineConfig({
  plugins: [
    vue({ template: { compilerOptions: { nodeTransforms: [chineseTemplates] } } }),
    petContent(),
    preloadPicture(),
  ],
  publicDir: false,
  build: {
    target: "es2022",
    emptyOutDir: false,
    manifest: ".vite/room.json",
    modulePreload: { polyfill: false },
    rolldownOptions: {
      input: "room.html",
      output: {
        // As in the app: what every visit needs travels together, and the entry stays apart, because it waits.
        codeSplitting: { groups: [{ name: "room", tags: ["$initial"], test: /^(?!.*(\.html|room.main\.ts))/ }] },
      },
    },
  },
});
