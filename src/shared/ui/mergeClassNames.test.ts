/*
 * Runs a table of class lists through mergeClassNames and compares the whole resulting string, so
 * the order of the surviving classes counts as well as which ones survive. Each row holds the
 * test's name, the arguments as a caller would pass them, and the expected text.
 */
import { expect, test } from "vitest";
import { mergeClassNames } from "./mergeClassNames";

test.each<[string, Parameters<typeof mergeClassNames>, string]>([
  ["a caller's height replaces the kit's", ["h-8 px-2.5", false, "h-9"], "px-2.5 h-9"],
  [
    "a text size leaves the text colour alone",
    ["text-muted-foreground text-sm", "text-ui"],
    "text-muted-foreground text-ui",
  ],
  ["a named measure replaces a number", ["h-8 max-w-sm", "h-control"], "max-w-sm h-control"],
  ["a layer replaces a layer", ["z-popover", null, "z-dialog"], "z-dialog"],
  [
    "a state keeps its own class",
    ["bg-card hover:bg-accent", undefined, "bg-muted"],
    "hover:bg-accent bg-muted",
  ],
  ["a shadow replaces a shadow", ["shadow-card", "shadow-dialog"], "shadow-dialog"],
  ["the call wins over the open row", ["is-open-here", "is-in-call"], "is-in-call"],
])("%s", (_promise, parts, merged) => {
  expect(mergeClassNames(...parts)).toBe(merged);
});
