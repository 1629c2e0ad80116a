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
        // Nearly all of it runs before the first picture. Browsers that know this line compile it in other threads.
        postBanner: "//# allFunctionsCalledOnLoad",
        // As in the app: what every visit needs travels together, and the entry stays apart, because it waits.
        // What fetches modules stays apart as well: the picture needs it, and can then be loaded without the page.
        codeSplitting: {
          groups: [
            { name: "preload", test: /preload-helper/, priority: 1 },
            { name: "room", tags: ["$initial"], test: /^(?!.*(\.html|room.main\.ts))/ },
          ],
        },
      },
    },
  },
});
