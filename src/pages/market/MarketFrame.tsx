import { ChevronLeft } from "lucide-react";
import type { ReactNode } from "react";
import { useNavigate } from "react-router";
import { usePanelMaximizeStore } from "@/features/workspace-panes/maximizeStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { appsPath, homePath, marketPath } from "@/shared/lib/routes/paths";
import { sidebarModeTransition } from "@/shared/lib/theme/sidebarModeTransition";
import { ChatPaneHeader } from "@/widgets/chat-header/ChatPaneHeader";
import { WindowButton } from "@/widgets/chat-header/WindowButton";

interface MarketFrameProps {
  title?: string;
  /** One app is shown: the way back to all stands in the header. */
  isInside?: boolean;
  /** Where that way leads, if not to all apps. */
  above?: { label: string; path: string };
  actions?: ReactNode;
  /** Stays below what scrolls. */
  footer?: ReactNode;
  children: ReactNode;
}

/** Around each page of the market. */
export function MarketFrame({ title, isInside = false, above, actions, footer, children }: MarketFrameProps) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const isMobile = useIsMobileLayout();
  const isMaximized = usePanelMaximizeStore((state) => state.isMarketMaximized);
  const { label: aboveLabel, path } = above ?? { label: t("Все приложения"), path: marketPath() };
  const goUp = () => void navigate(path);
  return (
    <section aria-label={t("Маркетплейс")} className="flex h-full flex-col">
      <ChatPaneHeader
        identity={
          <h1 className="min-w-0 flex-1 truncate text-center font-semibold text-sm max-md:text-start max-md:text-message">
            {title ?? t("Маркетплейс")}
          </h1>
        }
        showBackButton={isMobile}
        backLabel={isInside ? aboveLabel : t("Назад")}
        onBack={isInside ? goUp : () => void navigate(appsPath())}
        closeLabel={t("Закрыть маркетплейс")}
        onClose={() => void navigate(homePath())}
        maximizeLabel={isMaximized ? t("Свернуть маркетплейс") : t("Развернуть маркетплейс")}
        isMaximized={isMaximized}
        onToggleMaximize={() => sidebarModeTransition(usePanelMaximizeStore.getState().toggleMarketMaximized)}
        moreWindowButtons={isInside && <WindowButton icon={ChevronLeft} label={aboveLabel} onClick={goUp} />}
        actions={actions}
      />
      <div className="min-h-0 flex-1 overflow-y-auto">{children}</div>
      {footer}
    </section>
  );
}
