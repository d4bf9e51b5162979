import { extendTailwindMerge } from "tailwind-merge";

// Names that only this look has. Without them a caller's `text-ui` would drop the text colour before it, and
// `z-dialog` would stand beside `z-popover` instead of replacing it.
const merge = extendTailwindMerge<"open-row">({
  extend: {
    theme: {
      text: ["2xs", "tiny", "ui", "message"],
      radius: ["bubble"],
      shadow: ["card", "popover", "dialog"],
      ease: ["move", "sheet", "spring"],
      spacing: ["rail", "column", "details", "header", "control", "touch"],
    },
    classGroups: {
      "open-row": ["is-open-here", "is-in-call"],
      z: [{ z: "sticky floating panel widget drawer dialog popover alert toast banner".split(" ") }],
      duration: [{ duration: ["press", "popup", "hover", "panel", "sheet", "spring"] }],
    },
  },
});

/** Joins class texts. Of two classes that set the same property under the same conditions the later one stays. */
export function mergeClassNames(...parts: (string | false | null | undefined)[]): string {
  return merge(parts.filter(Boolean).join(" "));
}
