import { isDraftOf, isStored, type ThreadDraft, wasStored } from "@/entities/drafts/store";
import { isSystemMessage, type ThreadMessage } from "@/entities/messages/records";
import { toFieldText } from "@/entities/messages/text";

interface Written {
  text: string;
  /** Not only shown from the draft. */
  isTyped: boolean;
  /** The one last stored of these words. */
  draft: ThreadDraft | undefined;
}

/** What a composer takes of a stored draft that has changed; "rest" is all but the words. */
export function followDraft(
  { text, isTyped, draft }: Written,
  { text: next, isCopy }: Pick<ThreadDraft, "text" | "isCopy">,
  isSent: boolean,
): "all" | "rest" | "nothing" {
  // A copy from another device has the ids of people where the field shows their names.
  if (next === text || next === draft?.text) return "rest";
  // What was typed here stays, unless another window has sent it or goes on with it, or another device has changed it.
  const isChangedThere = isCopy && draft && isStored(draft);
  return !isTyped || isSent || isChangedThere || next.startsWith(text) ? "all" : "nothing";
}

/** Whether the words went out from another device since they were stored. */
export function hasBecome(
  draft: ThreadDraft,
  { text, replyToId }: { text: string; replyToId: string | null },
  message: ThreadMessage,
): boolean {
  // This computer's clock may be slow.
  const isOlder = message.createdAt < draft.updatedAt || message.createdAt <= (draft.after ?? 0);
  if (isOlder || message.clientId || isSystemMessage(message)) return false;
  return (
    // With any message the service has dropped the draft that this one is a copy of.
    draft.isCopy ||
    (wasStored(draft) && isDraftOf(text, message.text)) ||
    (toFieldText(message.text) === text && message.replyToId === replyToId)
  );
}
