import { AppWindow } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";

/** The list row of a chat that is open in a window of its own. */
export const DETACHED_WINDOW_ROW_CLASS =
  "bg-linear-to-l from-primary/12 to-transparent ring-1 ring-inset ring-primary/25";

export function OpenInWindowChip() {
  const { t } = useI18n();
  return (
    <span className="inline-flex h-4 shrink-0 items-center gap-1 whitespace-nowrap rounded-full bg-primary-soft px-1.5 font-medium text-2xs text-primary">
      <AppWindow aria-hidden className="size-2.5" />
      {t("В окне")}
    </span>
  );
}
