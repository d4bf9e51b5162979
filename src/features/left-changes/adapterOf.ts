import type { ThreadAdapter } from "@/entities/messages/threadAdapter";
import type { MessageChange } from "@/entities/outbox/messageChanges";
import { isPersonalThreadKey } from "@/entities/personal-chats/threadKey";
import { outsideDialogOf } from "@/features/bridge-dialog/outsideAdapter";
import { globalDmThreadAdapter } from "@/features/personal-conversation/adapter";
import { pickThreadAdapter } from "@/features/thread-messages/adapter";

/** The way to a conversation that nobody has opened here. */
export function adapterOf({ resource, dialog, teamId, threadId }: MessageChange): ThreadAdapter {
  if (resource) return pickThreadAdapter(resource);
  if (isPersonalThreadKey(threadId)) return globalDmThreadAdapter;
  // Earlier versions kept only the key.
  const [, bridgeId = "", ...dialogId] = threadId.split(":");
  const ids = dialog ?? { bridgeId, dialogId: dialogId.join(":") };
  return outsideDialogOf(teamId, ids.bridgeId, ids.dialogId).adapter;
}
