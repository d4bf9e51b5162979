import type { ReactNode } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import type { CitationState } from "./citationState";
import { type CitationProps, useCitation } from "./useCitation";

interface DocumentLinkProps extends CitationProps {
  className: string;
  children: ReactNode;
}

const MARKS: Partial<Record<CitationState, string>> = {
  deleted: "Документ недоступен",
  "block-missing": "Фрагмент был изменён",
  stale: "устарело",
};

/** A link to a document within a sentence, which knows as much of it as a quote. */
export default function DocumentLink({ className, children, onOpen, ...quoted }: DocumentLinkProps) {
  const { t } = useI18n();
  const { ref, state } = useCitation<HTMLSpanElement>(quoted);
  const mark = MARKS[state];
  const isGone = state === "deleted" || state === "block-missing";
  return (
    <span ref={ref} data-citation-state={state}>
      {isGone ? (
        <s className="text-muted-foreground">{children}</s>
      ) : (
        <button type="button" className={className} onClick={onOpen}>
          {children}
        </button>
      )}
      {mark && (
        <span
          className={`ml-1 whitespace-nowrap rounded-full bg-foreground/5 px-1.5 text-tiny ${isGone ? "text-muted-foreground" : "text-warning"}`}
        >
          {t(mark)}
        </span>
      )}
    </span>
  );
}
