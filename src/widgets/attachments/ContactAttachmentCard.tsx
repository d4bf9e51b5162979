import { ChevronRight, MapPin } from "lucide-react";
import { type ReactNode, useEffect, useState } from "react";
import type { MessageAttachment } from "@/entities/attachments/records";
import { MAP_ORIGIN } from "@/shared/config/deployment";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { AttachmentFileChip } from "./AttachmentFileChip";
import { useAttachmentFile } from "./useAttachmentFile";
import { useAttachmentOpen } from "./useAttachmentOpen";
import { contactInitials, isPlaceCard, parseVCard, type VCardSummary } from "./vCard";

const MAX_BYTES = 262_144;
const MARGIN = 400;

/** The same before and after reading, or the timeline would jump. */
const SHAPE_CLASS = "h-14.5 w-[280px] max-w-full rounded-xl";
const CARD_CLASS = `${SHAPE_CLASS} flex items-center gap-2.5 border bg-(--inset,var(--accent)) p-2 text-start outline-none transition-colors duration-hover hover:bg-(--inset-hover,var(--accent-strong)) focus-visible:focus-ring`;

/** Those that were read, by attachment: a row that comes back shows its card at once. */
const knownCards = new Map<string, VCardSummary>();
registerResetStep(() => knownCards.clear());

interface ContactAttachmentCardProps {
  teamId: string | null | undefined;
  threadId: string;
  attachment: MessageAttachment;
}

/** A person or a place that was sent as a contact file; until it is read, the file. */
export function ContactAttachmentCard(props: ContactAttachmentCardProps) {
  const { t } = useI18n();
  const { teamId, threadId, attachment } = props;
  const { ref, card, isReadable } = useVCard(props);
  const { open } = useAttachmentOpen(threadId, attachment, teamId);
  return (
    <div ref={ref} className="max-w-full">
      {!card ? (
        <AttachmentFileChip {...props} className={isReadable ? SHAPE_CLASS : undefined} />
      ) : isPlaceCard(card) ? (
        <a href={placeMapUrl(card)} target="_blank" rel="noreferrer noopener" className={CARD_CLASS}>
          <CardContent
            sign={<MapPin aria-hidden className="size-5" />}
            title={card.name ?? t("Место")}
            line={
              card.address ?? [card.latitude, card.longitude].map((degrees) => degrees?.toFixed(5)).join(", ")
            }
          />
        </a>
      ) : (
        <button type="button" className={CARD_CLASS} onClick={open}>
          <CardContent
            sign={contactInitials(card.name ?? "") || "?"}
            title={card.name ?? t("Контакт")}
            line={card.phones[0] ?? card.emails[0] ?? card.organization}
          />
        </button>
      )}
    </div>
  );
}

function CardContent({ sign, title, line }: { sign: ReactNode; title: string; line: string | null }) {
  return (
    <>
      <span
        aria-hidden
        className="flex size-10 shrink-0 items-center justify-center rounded-full bg-primary font-medium text-primary-foreground text-sm"
      >
        {sign}
      </span>
      <span className="flex min-w-0 flex-1 flex-col">
        <bdi className="truncate font-semibold text-sm">{title}</bdi>
        {line && <bdi className="truncate text-bubble-meta text-xs">{line}</bdi>}
      </span>
      <ChevronRight aria-hidden className="size-4 text-bubble-meta rtl:rotate-180" />
    </>
  );
}

function useVCard(props: ContactAttachmentCardProps) {
  const { id, size } = props.attachment;
  const known = knownCards.get(id);
  const isReadable = size !== undefined && size <= MAX_BYTES;
  const { src, ref } = useAttachmentFile({
    ...props,
    needsBytes: true,
    enabled: isReadable && !known,
    margin: MARGIN,
  });
  const [card, setCard] = useState(known ?? null);
  useEffect(() => {
    if (known || !src?.startsWith("blob:")) return;
    let isLeft = false;
    readText(src).then(
      (text) => {
        const read = parseVCard(text);
        if (read) knownCards.set(id, read);
        if (!isLeft) setCard(read);
      },
      () => {
        // The file itself can still be opened.
      },
    );
    return () => {
      isLeft = true;
    };
  }, [id, src, known]);
  return { ref, card, isReadable };
}

async function readText(src: string): Promise<string> {
  const answer = await fetch(src);
  const blob = answer.ok ? await answer.blob() : null;
  return blob && blob.size <= MAX_BYTES ? blob.text() : "";
}

function placeMapUrl({ latitude, longitude }: VCardSummary): string {
  return `${MAP_ORIGIN}/?mlat=${latitude}&mlon=${longitude}#map=16/${latitude}/${longitude}`;
}
