import { Check, Copy, FileText, FileX } from "lucide-react";
import type { KeyboardEvent } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { MarkdownArticle } from "@/shared/ui/markdown/MarkdownArticle";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { useCopyMark } from "@/shared/ui/useCopyMark";
import type { CitationState } from "./citationState";

interface CitationCardProps {
  state: CitationState;
  title: string | undefined;
  /** In markdown: as the document has it now, or else as it was quoted. */
  text: string;
  onOpen: () => void;
}

const CARD_CLASS = "my-1 block max-w-full rounded-lg bg-foreground/5 px-3 pt-2 pb-2.5";

/** A piece of a document within a message. */
export function CitationCard({ state, title, text, onOpen }: CitationCardProps) {
  const { t } = useI18n();
  const { isCopied, copy } = useCopyMark();
  if (state === "deleted" || state === "block-missing") {
    const label = state === "deleted" ? t("Документ недоступен") : t("Фрагмент был изменён");
    return (
      <div role="note" aria-label={label} data-citation-tombstone={state} className={CARD_CLASS}>
        <div className="flex h-5 items-center gap-1.5 font-medium text-muted-foreground text-xs">
          <FileX aria-hidden className="size-3.5 shrink-0" />
          <span className="truncate">{label}</span>
        </div>
        <p className="mt-0.5 line-clamp-2 text-muted-foreground text-sm line-through">{text}</p>
      </div>
    );
  }
  const isLoading = state === "loading";
  const name = title?.trim() || t("Документ…");
  const label = t("Открыть документ {{title}}", { title: name });
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.target !== event.currentTarget || (event.key !== "Enter" && event.key !== " ")) return;
    event.preventDefault();
    onOpen();
  };
  const Icon = isCopied ? Check : Copy;
  return (
    <div
      {...(isLoading
        ? { role: "note", "aria-label": label }
        : { role: "button", "aria-label": label, tabIndex: 0, onClick: onOpen, onKeyDown })}
      data-citation-state={state}
      className={mergeClassNames(
        CARD_CLASS,
        "outline-none focus-visible:focus-ring",
        isLoading ? "opacity-60" : "cursor-pointer",
        state === "stale" && "bg-warning-soft",
      )}
    >
      <div className="flex h-5 items-center gap-1.5 font-medium text-primary text-xs">
        <FileText aria-hidden className="size-3.5 shrink-0" />
        <span className="truncate">{name}</span>
        {state === "stale" && (
          <span
            data-citation-stale-badge="true"
            className="shrink-0 rounded-full bg-card/70 px-1.5 text-tiny text-warning"
          >
            {t("устарело")}
          </span>
        )}
        <Button
          variant="ghost"
          size="icon-xs"
          tabIndex={-1}
          aria-label={t("Копировать")}
          title={t("Копировать")}
          className="-mr-1.5 ml-auto text-muted-foreground"
          onClick={(event) => {
            event.stopPropagation();
            void copy(text);
          }}
        >
          <Icon />
        </Button>
      </div>
      <div className="mt-0.5 line-clamp-6 [&>div]:text-foreground [&>div]:text-sm [&>div]:leading-5 [&_:is(p,ul,ol,table,pre,h1,h2,h3)]:my-0!">
        <MarkdownArticle content={text} />
      </div>
    </div>
  );
}
