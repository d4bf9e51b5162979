const SCHEME = "qlo-doc:";

/** A document, or a block of it as it was when it was quoted. */
export interface DocLinkRef {
  docId: string;
  blockId?: string;
  /** See `blockFingerprint`. */
  fingerprint?: string;
}

export function parseDocLink(href: unknown): DocLinkRef | null {
  if (typeof href !== "string" || !href.startsWith(SCHEME)) return null;
  const [, docId, blockId, fingerprint] =
    /^([^#]+)(?:#([^:]*)(?::(.*))?)?$/s.exec(href.slice(SCHEME.length)) ?? [];
  if (!docId) return null;
  return { docId, ...(blockId && { blockId }), ...(fingerprint && { fingerprint }) };
}

export function buildDocLink({ docId, blockId, fingerprint }: DocLinkRef): string {
  if (!docId) return "";
  if (!blockId && !fingerprint) return SCHEME + docId;
  return `${SCHEME}${docId}#${blockId ?? ""}${fingerprint ? `:${fingerprint}` : ""}`;
}
