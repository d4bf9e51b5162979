/** How a quote stands to its document. `no-anchor`: nothing tells whether it still reads as it did. */
export type CitationState = "loading" | "deleted" | "no-anchor" | "block-missing" | "match" | "stale";

interface CitationFacts {
  /** Whether the chat has the document. Null: its documents couldn't be loaded; undefined: they are not there yet. */
  isKnown: boolean | null | undefined;
  hasAnchor: boolean;
  /** Null: the block is gone; undefined: the document is not there yet. */
  currentFingerprint: string | null | undefined;
  storedFingerprint: string | undefined;
}

export function citationState({
  isKnown,
  hasAnchor,
  currentFingerprint,
  storedFingerprint,
}: CitationFacts): CitationState {
  if (isKnown === undefined) return "loading";
  if (isKnown === false) return "deleted";
  if (isKnown === null || !hasAnchor || !storedFingerprint) return "no-anchor";
  if (currentFingerprint === undefined) return "loading";
  if (currentFingerprint === null) return "block-missing";
  return currentFingerprint === storedFingerprint ? "match" : "stale";
}
