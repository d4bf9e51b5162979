import { splitConversationKey } from "@/entities/conversations/key";
import { putIntoComposer } from "@/entities/drafts/putIntoComposer";
import { useThreadDraftsStore } from "@/entities/drafts/store";
import { moveUnsent } from "@/entities/outbox/moveUnsent";
import { emptyComposer } from "./composerOf";

/** By `conversationKey`. Another conversation takes the place of this one: draft and unsent messages go along. */
export function moveConversation(fromKey: string, toKey: string): void {
  if (fromKey === toKey) return;
  const { drafts, keepDraft } = useThreadDraftsStore.getState();
  const draft = drafts[fromKey];
  const files = emptyComposer(fromKey);
  keepDraft(fromKey, { text: "" });
  if (draft || files.length > 0) putIntoComposer(toKey, { ...draft, files });
  moveUnsent(splitConversationKey(fromKey), splitConversationKey(toKey));
}
