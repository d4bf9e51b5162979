import { type RefObject, useEffect, useMemo, useRef, useState } from "react";
import { buildBlockIndex, extractHeadingSection } from "@/entities/documents/blocks";
import { useDocumentQuery } from "@/entities/documents/documentQueries";
import type { DocLinkRef } from "@/entities/documents/links";
import type { DocumentPlace } from "@/entities/documents/listApi";
import { useThreadDocumentsQuery } from "@/entities/documents/queries";
import { useOptionalThreadData } from "@/features/conversation/threadData";
import { type CitationState, citationState } from "./citationState";

export interface CitationProps {
  citation: DocLinkRef;
  /** As it was quoted, in markdown. */
  preview: string;
  /** From the message itself or the chat it came from. */
  documentName?: string;
  /** The chat that the document belongs to, if not the one on the screen. */
  home?: DocumentPlace;
  onOpen: () => void;
}

interface Citation<Shown> {
  /** For what shows it: the document is asked for when that comes near the view. */
  ref: RefObject<Shown | null>;
  state: CitationState;
  title: string | undefined;
  text: string;
}

const NEAR = "600px 0px";
/** A row that comes into view again doesn't wait a second time. */
const seen = new Set<string>();
const NOWHERE = { teamId: "", threadId: "", resource: undefined, streamId: null };

/** Whether a document still reads as it was quoted. */
export function useCitation<Shown extends HTMLElement>({
  citation,
  preview,
  documentName,
  home,
}: Omit<CitationProps, "onOpen">): Citation<Shown> {
  const { docId, blockId, fingerprint } = citation;
  const here = useOptionalThreadData((data) => data.place) ?? NOWHERE;
  const place = home ? { teamId: here.teamId, ...home } : here;
  const { ref, isNear } = useIsNear<Shown>(`${docId}:${blockId ?? "noanchor"}`);
  const { data: documents, isFetched } = useThreadDocumentsQuery(place.teamId, place.threadId, {}, place);
  const listed = documents?.find(({ id }) => id === docId);
  const isNamed = listed !== undefined || documentName !== undefined;
  const { data: document } = useDocumentQuery(place, docId, { enabled: isNear && isNamed });

  const text = document?.text;
  const hasAnchor = blockId !== undefined && fingerprint !== undefined;
  const block = useMemo(
    () => (hasAnchor && text !== undefined ? (buildBlockIndex(text).get(blockId) ?? null) : undefined),
    [hasAnchor, text, blockId],
  );
  const section = useMemo(
    () => (hasAnchor || !text ? null : extractHeadingSection(text, preview)),
    [hasAnchor, text, preview],
  );
  const state = citationState({
    isKnown: isNamed || (documents ? false : isFetched ? null : undefined),
    hasAnchor,
    currentFingerprint: block === null ? null : block?.fingerprint,
    storedFingerprint: fingerprint,
  });
  return {
    ref,
    state,
    title: document?.title ?? listed?.name ?? documentName,
    text: block?.text || section || preview,
  };
}

function useIsNear<Shown extends HTMLElement>(key: string) {
  const ref = useRef<Shown>(null);
  const [isNear, setIsNear] = useState(() => seen.has(key) || typeof IntersectionObserver === "undefined");
  useEffect(() => {
    if (isNear || !ref.current) return;
    const observer = new IntersectionObserver(
      (entries) => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
        seen.add(key);
        setIsNear(true);
      },
      // The list of messages clips what it holds: only with it as root do the margins count.
      { root: ref.current.closest('[role="log"]'), rootMargin: NEAR },
    );
    observer.observe(ref.current);
    return () => observer.disconnect();
  }, [key, isNear]);
  return { ref, isNear };
}
