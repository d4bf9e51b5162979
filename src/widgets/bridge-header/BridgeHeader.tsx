import { ArrowLeft } from "lucide-react";
import type { ReactNode } from "react";
import { useBridgePanelStore } from "@/entities/bridges/stores";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { ChatPaneHeader } from "@/widgets/chat-header/ChatPaneHeader";
import { WindowButton } from "@/widgets/chat-header/WindowButton";
import { BridgeNotificationsButton } from "./BridgeNotificationsButton";
import type { BridgeWindowControls } from "./useBridgeWindowControls";

interface BridgeHeaderProps {
  bridgeId: string;
  avatar: ReactNode;
  title: string;
  subtitle?: ReactNode;
  detailsLabel: string;
  controls: BridgeWindowControls;
  /** From a dialog to the list of them. */
  onBack?: () => void;
  actions?: ReactNode;
  callSlot?: ReactNode;
}

/** Heads the dialogs of a bridge and each of them. A press on the name opens and closes the bridge's attributes. */
export function BridgeHeader({ bridgeId, title, controls, onBack, actions, ...header }: BridgeHeaderProps) {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const { onClose, onToggleMaximize, isMaximized } = controls;
  return (
    <ChatPaneHeader
      {...header}
      showBackButton={isMobile}
      onBack={onBack ?? onClose}
      backLabel={t("Назад")}
      firstWindowButton={onBack && <WindowButton icon={ArrowLeft} label={t("Назад")} onClick={onBack} />}
      onClose={onClose}
      closeLabel={t("Закрыть мост")}
      onToggleMaximize={onToggleMaximize}
      maximizeLabel={isMaximized ? t("Свернуть мост") : t("Развернуть мост")}
      isMaximized={isMaximized}
      surface={{ kind: "bridge", id: bridgeId }}
      title={<span title={title}>{title}</span>}
      onOpenDetails={() => toggleAttributes(bridgeId)}
      actions={
        <>
          <BridgeNotificationsButton bridgeId={bridgeId} />
          {actions}
        </>
      }
    />
  );
}

function toggleAttributes(bridgeId: string): void {
  const panel = useBridgePanelStore.getState();
  if (panel.bridgeId === bridgeId) panel.close();
  else panel.open(bridgeId);
}
