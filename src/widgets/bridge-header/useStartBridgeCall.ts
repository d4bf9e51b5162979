import { readLinkedThread, useBridgeCallStore } from "@/entities/bridges/callStore";
import { useLinkBridgeDialog } from "@/entities/bridges/mutations";
import { useBridge } from "@/entities/bridges/queries";
import { activeTeam } from "@/entities/teams/useTeamMutation";
import { outsideDialogKey } from "@/shared/lib/addresses/bridgeDialogs";
import { openCallElsewhereDialog } from "@/shared/lib/callWindow/elsewhereDialogStore";
import { openCallWindow, preOpenCallWindow } from "@/shared/lib/callWindow/mainWindow";
import { isCallWindowMode } from "@/shared/lib/callWindow/mode";
import { translate } from "@/shared/lib/i18n/translate";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { appToast } from "@/shared/lib/toast";

interface BridgeCallStart {
  /** Null where no calls are made. */
  offer: "join" | "call" | null;
  isStarting: boolean;
  /** Call it in the click: it opens a window. */
  start(): void;
}

/** Calls whoever is outside, or joins the call of a dialog. It runs in the thread that mirrors the dialog. */
export function useStartBridgeCall(bridgeId: string, dialogId: string): BridgeCallStart {
  const canCall = useBridge(bridgeId).data?.capabilities?.includes("CALLS") && isCallWindowMode();
  const call = useBridgeCallStore(({ calls }) => calls[outsideDialogKey(bridgeId, dialogId)]);
  const { mutateAsync: link, isPending: isStarting } = useLinkBridgeDialog();

  const start = useStableCallback(async () => {
    const known = call?.linkedThreadId ?? readLinkedThread(bridgeId, dialogId);
    if (known) return void open(known);
    const opened = preOpenCallWindow();
    try {
      const { threadId } = await link({ bridgeId, dialogId });
      if (!open(threadId)) opened?.release();
    } catch {
      opened?.release();
      appToast.error(translate("Не удалось начать звонок"));
    }
  });
  return { offer: canCall ? (call ? "join" : "call") : null, isStarting, start: () => void start() };
}

function open(threadId: string): boolean {
  const place = { kind: "thread", teamId: activeTeam(), join: true } as const;
  const isOpen = openCallWindow(threadId, { ...place, onElsewhere: openCallElsewhereDialog });
  if (!isOpen) appToast.error(translate("callWindow.popupBlocked"));
  return isOpen;
}
