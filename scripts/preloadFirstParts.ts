import type { Plugin } from "vite";
import { FIRST_PARTS, FRAME_PARTS, HOME, withImports } from "./startParts.ts";

/**
 * Lets the page ask for the parts of its first picture at once, not when the entry has run: the list, and the
 * conversation where one is shown. Without a session the sign-in page comes first, which needs none of them.
 */
export function preloadFirstParts(): Plugin {
  return {
    name: "preload-first-parts",
    transformIndexHtml: {
      order: "post",
      handler(html, { path, bundle }) {
        if (path !== "/index.html" || !bundle) return;
        const chunks = Object.values(bundle).filter((output) => output.type === "chunk");
        const missingFiles = (parts: string[]) => {
          const names = parts.map(
            (part) => chunks.find(({ facadeModuleId }) => facadeModuleId?.endsWith(part))?.fileName ?? part,
          );
          const files = withImports(
            names,
            (name) => chunks.find(({ fileName }) => fileName === name)?.imports ?? null,
          );
          return JSON.stringify([...files].filter((file) => !html.includes(file)).map((file) => `/${file}`));
        };
        const children = `
      try {
        if (localStorage.getItem("accessToken")) {
          for (const href of location.pathname === "/" ? ${missingFiles([...FRAME_PARTS, HOME])} : ${missingFiles(FIRST_PARTS)})
            document.head.append(Object.assign(document.createElement("link"), { rel: "modulepreload", crossOrigin: "", href }));
        }
      } catch {}
    `;
        return [{ tag: "script", children, injectTo: "head" }];
      },
    },
  };
}
