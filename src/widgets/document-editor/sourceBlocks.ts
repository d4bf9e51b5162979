import type { RootContent } from "mdast";
import { fromMarkdown } from "mdast-util-from-markdown";
import { gfmFromMarkdown } from "mdast-util-gfm";
import { gfm } from "micromark-extension-gfm";

/** A paragraph, a heading, a whole list or table, as somebody has written it. */
export interface SourceBlock {
  index: number;
  /** What quotes call it. */
  id: string | null;
  type: string;
  text: string;
  /** What stands between it and the block before. */
  lead: string;
}

export interface SourceText {
  blocks: SourceBlock[];
  tail: string;
  /** Addresses and notes that stand apart, and that any block may name. */
  references: string[];
}

/** How a block is to be written. */
export interface WrittenBlock {
  id: string | null;
  text: string;
  /** Where it stood, as long as it is of the same kind. */
  source?: Pick<SourceBlock, "index" | "id" | "lead">;
}

const ANCHOR_LINE = /^ {0,3}<a\s+id="([^"\n]+)"\s*>\s*<\/a>[ \t]*(?:\r?\n|$)/gm;

const parse = (text: string): RootContent[] =>
  fromMarkdown(text, { extensions: [gfm()], mdastExtensions: [gfmFromMarkdown()] }).children;

const rangeOf = ({ position }: RootContent) =>
  [position?.start.offset ?? 0, position?.end.offset ?? 0] as const;

/** With an older text only what differs is read, and the blocks around it: others save while one writes. */
export function readSource(text: string, older?: SourceText): SourceText {
  return (older && readChanged(text, older)) ?? readAll(text);
}

function readChanged(text: string, { blocks, tail, references }: SourceText): SourceText | null {
  if (references.length > 0) return null;
  const written = blocks.map((block) => block.lead + block.text);
  const sizeOf = (index: number) => written[index]?.length ?? 0;
  let [first, start] = [0, 0];
  while (first < blocks.length && text.startsWith(written[first] ?? "", start)) start += sizeOf(first++);
  // What follows a block may become a part of it, and so may the first line of the next one.
  for (let back = 0; back < 2 && first > 0; back++) start -= sizeOf(--first);
  let [last, end] = [blocks.length, text.length - tail.length];
  const isSame = (index: number) =>
    index >= first && end - sizeOf(index) >= start && text.endsWith(written[index] ?? "", end);
  if (text.endsWith(tail)) while (isSame(last - 1)) end -= sizeOf(--last);
  const next = blocks[last];
  const read = readAll(text.slice(start, next && end + sizeOf(last)));
  const met = read.blocks.at(-1);
  // Else it is a part of something new, and who knows what follows.
  const isMet = !next || (met?.lead === next.lead && met.text === next.text && met.type === next.type);
  if (!isMet || read.references.length > 0) return null;
  const all = [...blocks.slice(0, first), ...read.blocks, ...blocks.slice(last + 1)];
  return {
    blocks: all.map((block, index) => ({ ...block, index })),
    tail: next ? tail : read.tail,
    references,
  };
}

function readAll(text: string): SourceText {
  const code = parse(text)
    .filter(({ type }) => type === "code")
    .map(rangeOf);
  const anchors = [...text.matchAll(ANCHOR_LINE)].filter(
    ({ index }) => !code.some(([start, end]) => index > start && index < end),
  );
  const source: SourceText = { blocks: [], tail: "", references: [] };
  let end = 0;
  // An anchor would make one paragraph of itself and what follows.
  const parts = [{ id: null, from: 0 }, ...anchors.map((found) => readAnchor(found))];
  parts.forEach(({ id, from }, index) => {
    const part = text.slice(from, anchors[index]?.index);
    let name: string | null = id;
    for (const node of parse(part)) {
      const [start, nodeEnd] = rangeOf(node);
      const lineStart = part.lastIndexOf("\n", start - 1) + 1;
      const first = from + (part.slice(lineStart, start).trim() ? start : lineStart);
      const own = text.slice(first, from + nodeEnd);
      if (node.type === "definition" || node.type === "footnoteDefinition") source.references.push(own);
      if (node.type === "definition") continue;
      const lead = text.slice(end, first);
      source.blocks.push({ index: source.blocks.length, id: name, type: node.type, text: own, lead });
      end = from + nodeEnd;
      name = null;
    }
  });
  source.tail = text.slice(end);
  return source;
}

const readAnchor = (found: RegExpExecArray) => ({
  id: found[1] ?? null,
  from: found.index + found[0].length,
});

/** Whatever nobody has touched reads as it did, down to its empty lines. */
export function writeSource(blocks: WrittenBlock[], { tail, references }: SourceText): string {
  let text = "";
  let previous = -1;
  for (const { id, text: own, source } of blocks) {
    if (!own) continue;
    const isInPlace = source !== undefined && source.index === previous + 1 && source.id === id;
    const anchor = id ? `<a id="${id}"></a>\n` : "";
    text += (isInPlace ? source.lead : (text && "\n\n") + anchor) + own;
    previous = source?.index ?? Number.NaN;
  }
  text += tail;
  const lost = references.filter((reference) => !text.includes(reference) && isNamed(reference, text));
  return [text, ...lost].join(text.endsWith("\n") ? "\n" : "\n\n");
}

const isNamed = (reference: string, text: string) =>
  text.includes(reference.slice(reference.indexOf("["), reference.indexOf("]") + 1));
