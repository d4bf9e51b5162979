import type { Plugin } from "vite";

/** The events that keep each kind of data fresh are named there for readers and tests. A start can do without. */
export const dropFreshnessNotes = (): Plugin => ({
  name: "drop-freshness-notes",
  apply: "build",
  enforce: "pre",
  transform: {
    filter: { id: /\/query\/freshness\.ts$/ },
    handler: (code) => code.replace(/,\s*ws\([^()]*\)/g, ""),
  },
});
