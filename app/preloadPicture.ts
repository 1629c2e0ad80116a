import type { Plugin } from "vite";

/**
 * The room's page asks for Zolu's picture at once, not only when its own script has started: it is by far the largest part,
 * and the app fetches ahead whatever this page names.
 */
export function preloadPicture(): Plugin {
  return {
    name: "preload-picture",
    transformIndexHtml: {
      order: "post",
      handler(html, { bundle = {} }) {
        const files = new Set<string>();
        const add = (name: string) => {
          const chunk = bundle[name];
          if (files.has(name) || chunk?.type !== "chunk") return;
          files.add(name);
          chunk.imports.forEach(add);
        };
        for (const [name, part] of Object.entries(bundle))
          if (part.type === "chunk" && /\/room\/(zolu|scene)\/index\.ts$/.test(part.facadeModuleId ?? "")) add(name);
        const model = Object.keys(bundle).find((name) => name.endsWith(".glb"));
        return [
          ...[...files]
            .filter((name) => !html.includes(name))
            .map((name) => ({
              tag: "link",
              injectTo: "head" as const,
              attrs: { rel: "modulepreload", crossorigin: true, href: `/${name}`, fetchpriority: "low" },
            })),
          ...(model
            ? [
                {
                  tag: "link",
                  injectTo: "head" as const,
                  attrs: { rel: "preload", as: "fetch", crossorigin: true, href: `/${model}`, fetchpriority: "low" },
                },
              ]
            : []),
        ];
      },
    },
  };
}
