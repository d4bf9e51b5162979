/** How a quote stands to its document. `no-anchor`: nothing tells whether it still reads as it did. */
export type CitationState = "loading" | "deleted" | "no-anchor" | "block-missing" | "match" | "stale";

interface CitationFacts {
  /** The documents of the chat are not known yet. */
  isPending: boolean;
  isResolved: boolean;
  hasAnchor: boolean;
  /** Null: the block is gone; undefined: the document is not there yet. */
  currentFingerprint: string | null | undefined;
  storedFingerprint: string | undefined;
}

export function citationState({
  isPending,
  isResolved,
  hasAnchor,
  currentFingerprint,
  storedFingerprint,
}: CitationFacts): CitationState {
  if (isPending) return "loading";
  if (!isResolved) return "deleted";
  if (!hasAnchor || !storedFingerprint) return "no-anchor";
  if (currentFingerprint === undefined) return "loading";
  if (currentFingerprint === null) return "block-missing";
  return currentFingerprint === storedFingerprint ? "match" : "stale";
}
