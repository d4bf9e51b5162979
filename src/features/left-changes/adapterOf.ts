import type { ThreadAdapter } from "@/entities/messages/threadAdapter";
import type { MessageChange } from "@/entities/outbox/messageChanges";
import { outsideDialogOf } from "@/features/bridge-dialog/outsideAdapter";
import { globalDmThreadAdapter } from "@/features/personal-conversation/adapter";
import { pickThreadAdapter } from "@/features/thread-messages/adapter";

/** The way to a conversation that nobody has opened here. */
export function adapterOf({
  resource,
  dialog,
  teamId,
}: Pick<MessageChange, "resource" | "dialog" | "teamId">): ThreadAdapter {
  if (resource) return pickThreadAdapter(resource);
  if (dialog) return outsideDialogOf(teamId, dialog.bridgeId, dialog.dialogId).adapter;
  return globalDmThreadAdapter;
}
