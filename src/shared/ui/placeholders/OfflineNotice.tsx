/*
 * Says that there is no connection, with an icon and two lines of text centred in the free space.
 * The `status` role lets screen readers announce it politely, without moving focus.
 */
import { WifiOff } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "../mergeClassNames";

interface OfflineNoticeProps {
  /**
   * Replaces the default explanation. An empty string counts as none and brings the default back.
   */
  description?: string;
  className?: string;
}

/** In place of what can't be loaded without a network. */
export function OfflineNotice({ description, className }: OfflineNoticeProps) {
  const { t } = useI18n();
  return (
    <div
      role="status"
      className={mergeClassNames(
        "flex flex-1 flex-col items-center justify-center gap-2.5 px-4 py-12 text-center",
        className,
      )}
    >
      <WifiOff aria-hidden strokeWidth={1.5} className="size-10 text-faint-foreground/60" />
      <p className="font-medium text-sm">{t("Нет подключения")}</p>
      <p className="-mt-1 max-w-80 text-muted-foreground text-xs">
        {description || t("Откроется, как только появится сеть")}
      </p>
    </div>
  );
}
