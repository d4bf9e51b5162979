import type { Plugin } from "vite";

/** What keeps each kind of data fresh is written there for readers and tests. The client needs only the first word. */
export const dropFreshnessNotes = (): Plugin => ({
  name: "drop-freshness-notes",
  apply: "build",
  enforce: "pre",
  transform: {
    filter: { id: /\/query\/freshness\.ts$/ },
    handler: (code) =>
      code
        .replace(/,\s*(?:ws|every)\([^()]*\)/g, "")
        .replace(/\bentry\(\s*("[\w-]+"),\s*("[A-Z]+"),[^()]*\)/g, "entry($1, $2)"),
  },
});
