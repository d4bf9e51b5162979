import { buildDocLink } from "@/entities/documents/links";

interface DocumentCitation {
  docId: string;
  blockId?: string;
  fingerprint: string;
  previewText: string;
  previewMarkdown: string;
}

/** A piece of a document as a message carries it; null when it is not known which document it is. */
export function citationBlock(citation: DocumentCitation): string | null {
  const { blockId, fingerprint, previewMarkdown, previewText } = citation;
  const href = buildDocLink(citation);
  if (!href) return null;
  const attributes = [
    `href="${href}"`,
    ...(blockId ? [`blockId="${blockId}"`] : []),
    ...(fingerprint ? [`fp="${fingerprint}"`] : []),
  ];
  // A line of colons in the text would end the block.
  const body = (previewMarkdown || previewText).replace(/^(\s*)(?=:::)/gm, "$1\u200b");
  return `\n:::qlo-citation{${attributes.join(" ")}}\n${body}\n:::\n`;
}
