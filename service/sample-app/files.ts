import { readFileSync } from "node:fs";
import type { Reply } from "../server/reply.ts";

const SCRIPTS = ["app.js", "attacks.js"];

/** The page of every app of the demo, under all paths that aren't its scripts. */
export function appFile(path: string): Reply {
  const script = SCRIPTS.find((name) => path === `/sample-app/${name}`);
  const type = script ? "text/javascript" : "text/html";
  return {
    status: 200,
    headers: { "content-type": `${type}; charset=utf-8` },
    bytes: readFileSync(new URL(`./${script ?? "page.html"}`, import.meta.url)),
  };
}
