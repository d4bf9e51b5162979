import { Copy, Plus, Trash2 } from "lucide-react";
import { useRef } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

export interface InviteLink {
  key: string;
  url: string;
}

interface InviteLinksListProps {
  links: readonly InviteLink[];
  onGenerate: () => void;
  onDelete: (key: string) => void;
  onCopy: (url: string) => void;
  generateLabel?: string;
}

export function InviteLinksList({
  links,
  onGenerate,
  onDelete,
  onCopy,
  generateLabel,
}: InviteLinksListProps) {
  const { t } = useI18n();
  const generateButton = useRef<HTMLButtonElement>(null);
  const remove = (key: string) => {
    // The pressed button goes with its row.
    generateButton.current?.focus();
    onDelete(key);
  };
  const label = links.length > 0 ? t("Ещё ссылку") : (generateLabel ?? t("Сгенерировать ссылку"));
  return (
    <div className="flex flex-col items-start gap-1.5">
      {links.map(({ key, url }) => (
        <div key={key} className="flex h-8 w-full items-center gap-0.5 rounded-lg bg-accent pr-0.5 pl-2.5">
          <span title={url} className="min-w-0 flex-1 select-text truncate font-mono text-xs">
            {url.replace(/^https?:\/\//, "")}
          </span>
          <TooltipIconButton tooltip={t("Копировать ссылку")} size="icon-sm" onClick={() => onCopy(url)}>
            <Copy />
          </TooltipIconButton>
          <TooltipIconButton tooltip={t("Удалить ссылку")} size="icon-sm" onClick={() => remove(key)}>
            <Trash2 />
          </TooltipIconButton>
        </div>
      ))}
      <Button ref={generateButton} variant="link" size="sm" className="px-0" onClick={onGenerate}>
        <Plus />
        {label}
      </Button>
    </div>
  );
}
