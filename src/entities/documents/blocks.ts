interface DocumentBlock {
  text: string;
  fingerprint: string;
}

/** Says whether a quoted block still reads as it did: 32-bit FNV-1a in eight hexadecimal digits. */
export function blockFingerprint(text: string): string {
  let hash = 2166136261;
  for (const byte of new TextEncoder().encode(text.replace(/\r\n?/g, "\n"))) {
    hash = Math.imul(hash ^ byte, 16777619);
  }
  return (hash >>> 0).toString(16).padStart(8, "0");
}

/** An empty anchor begins a block; the editor writes it as a marker while it works on the text. */
const BLOCK_START = /<a\s+id="([^"]+)"\s*>\s*<\/a>|⟦BLKID:([^⟧]+)⟧/g;

export function buildBlockIndex(documentText: string | null | undefined): Map<string, DocumentBlock> {
  const index = new Map<string, DocumentBlock>();
  if (!documentText) return index;
  const starts = [...documentText.matchAll(BLOCK_START)];
  starts.forEach((start, position) => {
    const text = documentText.slice(start.index + start[0].length, starts[position + 1]?.index).trim();
    index.set(start[1] ?? start[2] ?? "", { text, fingerprint: blockFingerprint(text) });
  });
  return index;
}

/** Only quotes need them. */
export const withoutAnchors = (documentText: string): string =>
  documentText.replace(/<a\s+id="[^"]+"\s*>\s*<\/a>[ \t]*\n?/g, "");

const HEADING = /^(#{1,6})\s+(.*)$/;

/** For quotes without a block: the section of the document whose heading the quote begins with. */
export function extractHeadingSection(documentText: string, previewText: string): string | null {
  const firstLine = previewText.split("\n")[0]?.trim() ?? "";
  const title = firstLine
    .replace(/^#{1,6}\s+/, "")
    .trim()
    .toLowerCase();
  if (firstLine.length < 4 || title.length < 3) return null;

  const lines = withoutAnchors(documentText).split("\n");
  const headings = lines.flatMap((line, at) => {
    const [, marks, text] = HEADING.exec(line.trimEnd()) ?? [];
    return marks && text !== undefined ? { at, level: marks.length, title: text.trim().toLowerCase() } : [];
  });
  const found = headings.find((heading) => heading.title === title);
  if (!found) return null;
  const next = headings.find(({ at, level }) => at > found.at && level <= found.level);
  return lines.slice(found.at, next?.at).join("\n").trim() || null;
}
