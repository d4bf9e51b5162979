import type { ComposerAttachment } from "@/entities/drafts/records";
import type { ThreadMessageView } from "@/features/conversation/messageView";
import { translate } from "@/shared/lib/i18n/translate";
import { randomId } from "@/shared/lib/randomId";

/** A message of a conversation that is kept on the page alone. */
export function buildLocalMessage({
  text,
  attached,
  replyToId,
}: {
  text: string;
  attached: ComposerAttachment[];
  replyToId: string | null;
}): ThreadMessageView {
  return {
    id: randomId("msg"),
    text,
    type: "text",
    status: "sent",
    createdAt: Date.now(),
    updatedAt: null,
    author: { id: "me", name: translate("Вы"), channelId: null, contactId: null },
    replyToId,
    attachments: attached.map(({ id, type, name }) => ({ id, type, name })),
    reactions: [],
    reads: [],
    isPending: false,
    isSystem: false,
    pinned: false,
    mirror: null,
    threadOrigin: null,
    forwardedMessageId: null,
    forwardedFrom: null,
    publishedChannels: null,
  };
}
