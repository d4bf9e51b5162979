import { useMemo } from "react";
import { conversationKey } from "@/entities/conversations/key";
import { tellConversation, useSomeConversationRows } from "@/entities/conversations/rows";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { outsideDialogKey } from "@/shared/lib/addresses/bridgeDialogs";
import type { BridgeDialog } from "./records";

export interface CountedDialog extends BridgeDialog {
  unread: number;
}

/** What the service answers of a bridge's dialogs reaches their rows. */
export function tellDialogs(
  teamId: string,
  bridgeId: string,
  dialogs: readonly BridgeDialog[],
  askedAt: number,
): void {
  for (const { id, answeredUnread: unread } of dialogs) {
    const key = conversationKey(teamId, outsideDialogKey(bridgeId, id));
    tellConversation(key, { is: "answer", askedAt, counts: { unread } });
  }
}

/** With what is unread in each of them. */
export function useCountedDialogs(bridgeId: string, dialogs: readonly BridgeDialog[]): CountedDialog[] {
  const rows = useSomeConversationRows(
    useActiveWorkspaceId() ?? "",
    dialogs.map(({ id }) => outsideDialogKey(bridgeId, id)),
  );
  return useMemo(
    () => dialogs.map((dialog, index) => ({ ...dialog, unread: rows[index]?.unread ?? 0 })),
    [dialogs, rows],
  );
}
