import { useEffect, useMemo, useRef, useState } from "react";
import { buildBlockIndex, extractHeadingSection } from "@/entities/documents/blocks";
import { useDocumentQuery } from "@/entities/documents/documentQueries";
import type { DocLinkRef } from "@/entities/documents/links";
import type { DocumentPlace } from "@/entities/documents/listApi";
import { useThreadDocumentsQuery } from "@/entities/documents/queries";
import { useOptionalThreadData } from "@/features/conversation/threadData";
import { CitationCard } from "./CitationCard";
import { citationState } from "./citationState";

interface DocumentCitationProps {
  citation: DocLinkRef;
  /** As it was quoted, in markdown. */
  preview: string;
  /** From the message itself or the chat it came from. */
  documentName?: string;
  /** The chat that the document belongs to, if not the one on the screen. */
  home?: DocumentPlace;
  onOpen: () => void;
}

const NEAR = "600px 0px";
/** A row that comes into view again doesn't wait a second time. */
const seen = new Set<string>();

/** A quote that knows whether its document still reads so. It asks when it comes near the view. */
export default function DocumentCitation({
  citation,
  preview,
  documentName,
  home,
  onOpen,
}: DocumentCitationProps) {
  const { docId, blockId, fingerprint } = citation;
  const here = useOptionalThreadData((data) => data.place) ?? NOWHERE;
  const place = home ? { teamId: here.teamId, ...home } : here;
  const { ref, isNear } = useIsNear(`${docId}:${blockId ?? "noanchor"}`);
  const { data: documents, isLoading } = useThreadDocumentsQuery(place.teamId, place.threadId, {}, place);
  const listed = documents?.find(({ id }) => id === docId);
  const isResolved = listed !== undefined || documentName !== undefined;
  const { data: document } = useDocumentQuery(place, docId, { enabled: isNear && isResolved });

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
    isPending: isLoading && !isResolved,
    isResolved,
    hasAnchor,
    currentFingerprint: block === null ? null : block?.fingerprint,
    storedFingerprint: fingerprint,
  });
  return (
    <div ref={ref}>
      <CitationCard
        state={state}
        title={document?.title ?? listed?.name ?? documentName}
        text={block?.text || section || preview}
        onOpen={onOpen}
      />
    </div>
  );
}

const NOWHERE = { teamId: "", threadId: "", resource: undefined, streamId: null };

function useIsNear(key: string) {
  const ref = useRef<HTMLDivElement>(null);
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
