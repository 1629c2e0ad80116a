import type { Plugin } from "vite";

const home = "/home/home.vue";
const login = "/account/login.vue";

/**
 * The page asks for the code of its first screen at once, not only when the app has started: a network far away
 * answers both in the time of one. Whoever is signed in comes to the home, a visitor to the login.
 */
export function preloadFirstScreen(): Plugin {
  return {
    name: "preload-first-screen",
    transformIndexHtml: {
      order: "post",
      handler(html, { bundle = {} }) {
        const filesOf = (page: string, files = new Set<string>()) => {
          const add = (name: string) => {
            const chunk = bundle[name];
            if (files.has(name) || chunk?.type !== "chunk") return;
            files.add(name);
            chunk.imports.forEach(add);
            chunk.viteMetadata?.importedCss.forEach((css) => files.add(css));
          };
          for (const [name, chunk] of Object.entries(bundle))
            if (chunk.type === "chunk" && chunk.facadeModuleId?.endsWith(page)) add(name);
          return JSON.stringify([...files].filter((name) => !html.includes(name)));
        };
        const script = `
          if (/^(#\\/pages\\/ipa_home\\/words\\/wordHome)?$/.test(location.hash))
            for (const file of localStorage.getItem("kToken.token") ? ${filesOf(home)} : ${filesOf(login)})
              document.head.append(Object.assign(document.createElement("link"), { crossOrigin: "", href: "/" + file }, file.endsWith(".css") ? { rel: "preload", as: "style" } : { rel: "modulepreload" }));`;
        // The greeting doesn't wait for the app's styles; the app does.
        const styles = html.match(/<link rel="stylesheet".*>/)?.[0] ?? "";
        const greeted = html.replace(styles, "").replace("</body>", () => `  ${styles}\n  </body>`);
        return {
          html: greeted,
          tags: Object.keys(bundle).length ? [{ tag: "script", children: script, injectTo: "head" }] : [],
        };
      },
    },
  };
}
