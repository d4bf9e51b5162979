import { File as FileIcon, Image, type LucideIcon, Trash2, Video } from "lucide-react";
import { attachmentDisplayName } from "@/entities/attachments/names";
import type { AttachmentView } from "@/features/conversation/messageView";
import { formatAttachmentSize } from "@/shared/lib/format/fileSize";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Badge } from "@/shared/ui/Badge";
import { attachmentChipLabel, attachmentKindTag } from "./attachmentLabels";

const FILE_ICONS: Record<string, LucideIcon> = { IMG: Image, VID: Video, FILE: FileIcon };

interface AttachmentNamesProps {
  attachments: readonly AttachmentView[];
  /** Asks first. */
  onRemove?: (attachmentId: string) => void;
}

/** What is attached to a message, by name. */
export function AttachmentNames({ attachments, onRemove }: AttachmentNamesProps) {
  return (
    <ul className="mt-1.5 flex min-w-0 flex-col items-start gap-1">
      {attachments.map((attachment) => (
        <li key={attachment.id} className="group/file relative max-w-full">
          <AttachmentName attachment={attachment} />
          {onRemove && (attachment.type === "media" || attachment.type === "file") && (
            <AttachmentRemoveButton name={attachment.name} onClick={() => onRemove(attachment.id)} />
          )}
        </li>
      ))}
    </ul>
  );
}

function AttachmentName({ attachment }: { attachment: AttachmentView }) {
  const Icon = FILE_ICONS[attachmentKindTag(attachment)];
  if (!Icon) {
    return (
      <Badge variant="secondary" className="max-w-full">
        <span className="truncate">{attachmentChipLabel(attachment)}</span>
      </Badge>
    );
  }
  return (
    <span className="flex h-10 max-w-[300px] items-center gap-2.5 rounded-full bg-(--inset) pr-4 pl-1.5 text-ui">
      <span className="flex size-7 shrink-0 items-center justify-center rounded-full bg-primary text-primary-foreground">
        <Icon aria-hidden className="size-3.5" />
      </span>
      <bdi className="min-w-0 truncate font-medium">{attachmentDisplayName(attachment)}</bdi>
      <span className="shrink-0 text-bubble-meta text-xs">{formatAttachmentSize(attachment.size)}</span>
    </span>
  );
}

function AttachmentRemoveButton({ name, onClick }: { name: string | undefined; onClick: () => void }) {
  const { t } = useI18n();
  const label = name ? t("Удалить вложение «{{name}}»", { name }) : t("Удалить вложение");
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      className="absolute -top-1 -right-2 flex size-6 items-center justify-center rounded-full border border-border bg-popover text-muted-foreground opacity-0 shadow-xs outline-none transition-opacity duration-hover after:absolute after:-inset-2 hover:text-destructive focus-visible:opacity-100 focus-visible:focus-ring group-hover/file:opacity-100 pointer-coarse:opacity-100"
      onClick={onClick}
    >
      <Trash2 aria-hidden className="size-3.5" />
    </button>
  );
}
