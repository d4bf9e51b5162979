import { escapeComparisons } from "@/entities/messages/comparisons";

/** "```npm i```" on one line opens nothing, nor does "~~~ С праздником! ~~~". */
const FENCE = /^(?:[ \t]*>)*[ \t]{0,3}(`{3,}(?=[^`]*$)|~{3,}(?=[^~]*$))/;
const WAVES = /^([ \t]*)(?=~{3,}[^~\r]+~)/;
/** A dash, also as the whole of an item, as in "1. +", and what follows a year. */
const PLAIN_MARKER =
  /^((?:[ \t>]|(?:\d{1,3}[.)]|\*)(?=[ \t]))*(?:\d{4,9}(?=[.)])|(?=[-+])))([-+.)])(?=[ \t\r]|$)(?![ \t]+\[[ xX]\])/;
/** "1. > 5 шт": more than that. */
const COMPARISON_IN_ITEM = /^([ \t]*(?:\d{1,3}[.)]|\*)[ \t]+)(?=>[= ]*\d)/;
const LIST_ITEM = /^([-+](?= +\[[ xX]\](?:[ \r]|$))|\*|\d{1,3}[.)])( +|(?=\r?$))/;
/** Between the head of a table and its rows. */
const TABLE_RULE = /^\|[ \t]*:?-[-:| \t\r]*$/;
const WIDEST_LIST_INDENT = 7;
const NO_BREAK_SPACE = "\u00a0";

/** People write dashes in front of dialogue and remarks: only with a task box they begin a list item. Years never do. */
function escapePlainMarkers(message: string): string {
  const text = escapeComparisons(message);
  if (!/[-+]|~{3}|\d{4}[.)]|[.)*][ \t]+>/.test(text)) return text;
  const fences = fenceReader();
  return text
    .split("\n")
    .map((line) =>
      fences.isCode(line)
        ? line
        : line.replace(PLAIN_MARKER, "$1\\$2").replace(COMPARISON_IN_ITEM, "$1\\").replace(WAVES, "$1\\"),
    )
    .join("\n");
}

/** What the parser is given, and for each of its lines the line of the message (from 0) that it came from. */
export function preprocessWithSourceLines(message: string): { text: string; sourceLines: number[] } {
  const lines: string[] = [];
  const sourceLines: number[] = [];
  const fences = fenceReader();
  let contentColumns: number[] = [];
  let isAfterText = false;
  /** The sign that each line of the open quote or table begins with. */
  let openSign = "";

  for (const [index, line] of escapePlainMarkers(message).split("\n").entries()) {
    const add = (added: string) => {
      lines.push(added);
      sourceLines.push(index);
    };
    const wasInCode = fences.isOpen();
    const isCode = fences.isCode(line);
    if (wasInCode || !line.trim()) {
      if (!wasInCode) isAfterText = false;
      openSign = "";
      add(line);
      continue;
    }

    const rest = line.trimStart();
    const indent = line.slice(0, -rest.length).replaceAll("\t", "    ").length;
    const [, marker, gap = ""] = (indent <= WIDEST_LIST_INDENT && LIST_ITEM.exec(rest)) || [];
    if (marker) {
      if (isAfterText) add("");
      isAfterText = false;
      openSign = "";
      contentColumns = contentColumns.slice(0, Math.floor(indent / 2));
      const parentColumn = contentColumns.at(-1) ?? 0;
      const spaces = gap.length >= 1 && gap.length <= 4 ? gap.length : 1;
      contentColumns.push(parentColumn + marker.length + spaces);
      add(" ".repeat(parentColumn) + rest);
      continue;
    }

    // The parser would take a text line after an item, a quote or a table for a part of it, and an indented one for code.
    const [sign = ""] = /^[>|]/.exec(rest) ?? [];
    if (contentColumns.length > 0 || (openSign && sign !== openSign)) add("");
    contentColumns = [];
    isAfterText = true;
    openSign = sign === ">" || sign === openSign || TABLE_RULE.test(rest) ? sign : "";
    const keepsIndent = isCode || indent === 0 || /^(?:[>#|]|`{3}|~{3})/.test(rest);
    add(keepsIndent ? line : NO_BREAK_SPACE.repeat(indent) + rest);
  }
  return { text: lines.join("\n"), sourceLines };
}

export function preprocessMessageMarkdown(text: string): string {
  const needsBlankLines = /^[ \t>|*+\d-]/m.test(text);
  return needsBlankLines ? preprocessWithSourceLines(text).text : escapePlainMarkers(text);
}

/** Tells, line by line, what belongs to a fenced block; its first and last line do too. */
function fenceReader() {
  let opening = "";
  return {
    isOpen: () => opening !== "",
    isCode(line: string): boolean {
      const marker = FENCE.exec(line)?.[1];
      if (!opening) {
        opening = marker ?? "";
        return opening !== "";
      }
      if (marker?.startsWith(opening)) opening = "";
      return true;
    },
  };
}
