import { extendTailwindMerge } from "tailwind-merge";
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

// The library's own list of all classes there are, with the names that only this look has.
const complete = extendTailwindMerge<"open-row">({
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

test("every class of the client replaces what it should: a new kind belongs into classGroups.ts", () => {
  const sources = import.meta.glob<string>("/src/**/*.tsx", {
    query: "?raw",
    import: "default",
    eager: true,
  });
  const words = Object.values(sources).flatMap(
    (source) => source.match(/(?<=["` ])-?[a-z][\w./()-]*/g) ?? [],
  );
  const groups = new Map<string, string[]>();
  for (const name of new Set(words)) {
    if (complete(`${name} ${name}`) !== name) continue;
    const isAlike = (other: string) =>
      complete(`${other} ${name}`) === name && complete(`${name} ${other}`) === other;
    const group = [...groups.keys()].find(isAlike) ?? name;
    groups.set(group, [...(groups.get(group) ?? []), name]);
  }
  const kinds = [...groups.keys()];
  const pairs = [...groups].flatMap(([group, names]) => [...names, ...kinds].map((name) => [group, name]));
  const wrong = pairs
    .filter(([a, b]) => a !== b)
    .flatMap(([a, b]) => [`${a} ${b}`, `${b} ${a}`])
    .filter((pair) => mergeClassNames(pair) !== complete(pair));
  expect(groups.size).toBeGreaterThan(100);
  expect(wrong).toEqual([]);
});
