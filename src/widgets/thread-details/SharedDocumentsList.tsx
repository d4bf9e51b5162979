import { FileText } from "lucide-react";
import { setAttachmentDragData } from "@/entities/attachments/dragData";
import type { AttachmentView } from "@/features/conversation/threadData";
import { formatDate } from "@/shared/lib/i18n/formatDate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { toTimestampMs } from "@/shared/lib/time";
import { AttachmentRow } from "@/widgets/attachments/AttachmentRow";

interface SharedDocumentsListProps {
  documents: readonly AttachmentView[];
  onOpenDocument?: (documentId: string) => void;
}

export function SharedDocumentsList({ documents, onOpenDocument }: SharedDocumentsListProps) {
  const { t } = useI18n();
  return documents.map(({ id, name, createdAt, updatedAt }) => {
    const created = formatDocumentDate(createdAt);
    const updated = formatDocumentDate(updatedAt);
    return (
      <AttachmentRow
        key={id}
        variant="card"
        icon={FileText}
        accent
        title={name || t("Документ")}
        meta={
          <>
            {created}
            {updated && updated !== created && (
              <span title={t("Последнее изменение")}>
                {created && " · "}
                {t("обн. {{date}}", { date: updated })}
              </span>
            )}
          </>
        }
        onClick={onOpenDocument && (() => onOpenDocument(id))}
        draggable
        onDragStart={(event) => setAttachmentDragData(event, { kind: "document", id, name })}
      />
    );
  });
}

function formatDocumentDate(time: number | undefined): string | undefined {
  const ms = toTimestampMs(time);
  if (!ms) return undefined;
  return formatDate(ms, {
    day: "numeric",
    month: "short",
    year: "numeric",
    hour: "2-digit",
    minute: "2-digit",
  });
}
