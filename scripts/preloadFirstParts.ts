import type { Plugin } from "vite";
import { FIRST_PARTS, withImports } from "./startParts.ts";

/**
 * Lets the page ask for the parts of the first conversation at once, not when the entry has run. Without a session the
 * sign-in page comes first, which needs none of them.
 */
export function preloadFirstParts(): Plugin {
  return {
    name: "preload-first-parts",
    transformIndexHtml: {
      order: "post",
      handler(html, { path, bundle }) {
        if (path !== "/index.html" || !bundle) return;
        const chunks = Object.values(bundle).filter((output) => output.type === "chunk");
        const parts = FIRST_PARTS.map(
          (part) => chunks.find(({ facadeModuleId }) => facadeModuleId?.endsWith(part))?.fileName ?? part,
        );
        const files = withImports(
          parts,
          (name) => chunks.find(({ fileName }) => fileName === name)?.imports ?? null,
        );
        const missing = [...files].filter((file) => !html.includes(file)).map((file) => `/${file}`);
        const children = `
      try {
        if (localStorage.getItem("accessToken")) {
          for (const href of ${JSON.stringify(missing)})
            document.head.append(Object.assign(document.createElement("link"), { rel: "modulepreload", crossOrigin: "", href }));
        }
      } catch {}
    `;
        return [{ tag: "script", children, injectTo: "head" }];
      },
    },
  };
}
