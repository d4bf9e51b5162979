import { Link2, X } from "lucide-react";
import { setAttachmentDragData } from "@/entities/attachments/dragData";
import type { AttachmentView } from "@/features/conversation/threadData";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isHttpUrl } from "@/shared/lib/safeUrl";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { AttachmentRow } from "@/widgets/attachments/AttachmentRow";
import { GoToMessageMenu } from "@/widgets/attachments/GoToMessageMenu";

interface SharedLinksListProps {
  /** Each has its address as its name. */
  links: readonly AttachmentView[];
  onRemove?: (address: string) => void;
}

export function SharedLinksList({ links, onRemove }: SharedLinksListProps) {
  const { t } = useI18n();
  return links.map(({ id, name, fromMessageId }) => {
    const url = name && isHttpUrl(name) ? name : undefined;
    return (
      <div
        key={`${id}:${name}`}
        className={`group/row relative ${onRemove && url ? "max-md:pe-6 [@media(hover:none)]:pe-6" : ""}`}
      >
        <GoToMessageMenu fromMessageId={fromMessageId}>
          <AttachmentRow
            variant="card"
            icon={Link2}
            accent
            title={name || t("Ссылка")}
            meta={url && new URL(url).host}
            href={url}
            draggable={url !== undefined}
            onDragStart={
              url === undefined
                ? undefined
                : (event) => setAttachmentDragData(event, { kind: "link", id, name: url, url })
            }
          />
        </GoToMessageMenu>
        {onRemove && url && (
          <TooltipIconButton
            size="icon-sm"
            tooltip={t("Убрать ссылку")}
            className="absolute inset-y-0 right-1.5 my-auto bg-popover text-muted-foreground shadow-xs hover:bg-popover hover:text-foreground max-md:size-touch md:row-action"
            onClick={() => onRemove(url)}
          >
            <X aria-hidden />
          </TooltipIconButton>
        )}
      </div>
    );
  });
}
