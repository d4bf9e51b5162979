import { Globe, Users } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface AudienceSwitchProps {
  /** The stream that the chat belongs to. */
  teamName: string;
  isAll: boolean;
  onToggle: () => void;
}

/** Who will see the next message, in a chat that more people see than its own stream's. */
export function AudienceSwitch({ teamName, isAll, onToggle }: AudienceSwitchProps) {
  const { t } = useI18n();
  const label = isAll ? t("Всем") : t("Команде «{{stream}}»", { stream: teamName });
  const title = t("Кто увидит сообщение");
  const Icon = isAll ? Globe : Users;
  return (
    <button
      type="button"
      title={title}
      aria-label={`${title}: ${label}`}
      data-testid="composer-audience-switch"
      data-audience={isAll ? "all" : "stream"}
      onMouseDown={(event) => event.preventDefault()}
      onClick={onToggle}
      className={mergeClassNames(
        "flex h-6 max-w-full items-center gap-1.5 rounded-full px-2.5 font-medium text-xs outline-none transition-colors duration-hover focus-visible:focus-ring max-md:h-9",
        isAll ? "bg-primary-soft text-primary" : "bg-muted text-muted-foreground hover:text-foreground",
      )}
    >
      <Icon aria-hidden className="size-3.5" />
      <span className="truncate">{label}</span>
    </button>
  );
}
