import type { DocumentPlace } from "@/entities/documents/listApi";
import type { MarkdownSurroundings } from "./markdownContext";

/** Undefined: the chat on the screen. Null: it can't be opened, though it may well be there. */
export const homeOfDocument = (
  documentId: string,
  { documentHome, documentNameById }: MarkdownSurroundings,
): DocumentPlace | null | undefined =>
  // Messages are forwarded within a chat too.
  documentHome === null && documentNameById?.has(documentId) ? undefined : documentHome;
