import { splitConversationKey } from "@/entities/conversations/key";
import { isFilled } from "@/entities/drafts/draftRules";
import { putIntoComposer } from "@/entities/drafts/putIntoComposer";
import { readDraft, useThreadDraftsStore } from "@/entities/drafts/store";
import { moveUnsent } from "@/entities/outbox/moveUnsent";
import { emptyComposer } from "./composerOf";

/**
 * By `conversationKey`. Another conversation takes the place of this one: draft and unsent messages go along. Gives what
 * ends the wait for those of other pages.
 */
export function moveConversation(fromKey: string, toKey: string): (() => void) | undefined {
  if (fromKey === toKey) return;
  const draft = readDraft(fromKey);
  const files = emptyComposer(fromKey);
  useThreadDraftsStore.getState().keepDraft(fromKey, { text: "" });
  if ((draft && isFilled(draft)) || files.length > 0) putIntoComposer(toKey, { ...draft, files });
  return moveUnsent(splitConversationKey(fromKey), splitConversationKey(toKey));
}
