import { Search } from "lucide-react";
import { type SearchTarget, useSearchPanelStore, useSearchTarget } from "@/features/search/searchPanelStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { CHAT_HEADER_ROUND_BUTTON_CLASS } from "@/shared/ui/chatStyles";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

/** Stands in the header of a conversation. While it is there, every search begins in that conversation. */
export function SearchInChat(target: SearchTarget) {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  useSearchTarget(target);
  if (isMobile) return null;
  return (
    <TooltipIconButton
      tooltip={t("Поиск в чате")}
      onClick={() => useSearchPanelStore.getState().openSearchIn(target)}
      className={CHAT_HEADER_ROUND_BUTTON_CLASS}
    >
      <Search aria-hidden className="size-[18px]" />
    </TooltipIconButton>
  );
}
