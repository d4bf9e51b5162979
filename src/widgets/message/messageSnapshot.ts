import { hasCardBlock } from "@/entities/messages/cardBlocks";
import { type MentionNameResolver, replaceMentionTokens } from "@/entities/messages/plainText";
import { isSystemMessage, type ThreadMessage } from "@/entities/messages/records";
import type { MessageSnapshot } from "@/features/message-selection/store";
import { translate } from "@/shared/lib/i18n/translate";
import { loadAfterStart } from "@/shared/lib/react/afterStart";
import type { MessageFlags } from "./messageFlags";
import type { MessageRowProps } from "./messageRowProps";

/** Reads a text as it looks. */
export const reading = loadAfterStart(() => import("./textAsRead"));

export function readText(text: string, resolveName: MentionNameResolver | undefined): string {
  return (reading.current?.textAsRead ?? replaceMentionTokens)(text, resolveName);
}

/** Null for one that only the bridge has, which brought it from outside. */
const forwardedIdOf = ({ id, outside }: ThreadMessage) => (outside ? outside.platformMessageId : id);

/** Cards belong to their chat, and what the service doesn't have can't be forwarded. */
export const canBeForwarded = ({ message }: MessageRowProps, { isConfirmed }: MessageFlags) =>
  isConfirmed && forwardedIdOf(message) !== null;

export const canSelect = ({ message }: MessageRowProps, { isConfirmed }: MessageFlags) =>
  isConfirmed && !isSystemMessage(message) && !message.outside && !hasCardBlock(message.text);

export const canDelete = (
  { offers: { remove, removesOthers } }: MessageRowProps,
  { isOwn, isConfirmed }: MessageFlags,
) => remove !== undefined && isConfirmed && (isOwn || removesOthers === true);

export function takeSnapshot(row: MessageRowProps, flags: MessageFlags): MessageSnapshot {
  const { message, thread, mentionLookup } = row;
  const { remove } = row.offers;
  const { id, authorName, text, attachments, sticker, createdAt } = message;
  return {
    uuid: forwardedIdOf(message) ?? id,
    authorName: authorName || translate("Собеседник"),
    textPreview: readText(text, mentionLookup).trim() || undefined,
    hasAttachments: attachments.length > 0 || Boolean(sticker),
    scope: { kind: "stream-thread", threadId: String(thread.id) },
    createdAt,
    remove: remove && canDelete(row, flags) ? (offerUndo) => remove(id, offerUndo) : undefined,
  };
}
