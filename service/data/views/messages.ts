import type { Attachment, Json, Message, Thread } from "../records.ts";
import { seesMessage, visibleMessages } from "../rights.ts";
import type { World } from "../world.ts";
import { authorView } from "./people.ts";

export function attachmentView(attachment: Attachment): Json {
  return {
    id: attachment.id,
    type: attachment.type,
    name: attachment.name,
    extension: attachment.extension,
    size: attachment.size ?? attachment.content.bytes().length,
    ...(attachment.width && attachment.height ? { width: attachment.width, height: attachment.height } : {}),
    ...(attachment.uploadStatus ? { upload_status: attachment.uploadStatus } : {}),
    ...(attachment.expiresAt ? { expires_date: attachment.expiresAt } : {}),
  };
}

/** Who else has read the message, each with the moment when he came that far. */
export function readsOf(world: World, thread: Thread, message: Message): Json[] {
  const reads: Json[] = [];
  for (const [userId, state] of thread.states) {
    if (userId === message.author?.id) continue;
    if ((state.reads.at(-1)?.sequence ?? 0) < message.sequence) continue;
    if (!seesMessage(world, thread, message, userId)) continue;
    const mark = state.reads.find(({ sequence }) => sequence >= message.sequence);
    reads.push({
      user_id: userId,
      user_name: world.people.get(userId)?.name ?? "",
      read_date: Math.max(mark?.at ?? 0, message.createdAt),
    });
  }
  return reads;
}

export function messageView(world: World, thread: Thread, message: Message): Json {
  return {
    id: message.id,
    thread_id: thread.id,
    sequence: message.sequence,
    type: message.type,
    text: message.text,
    author: authorView(world, message.author),
    created_date: message.createdAt,
    ...(message.updatedAt ? { updated_date: message.updatedAt } : {}),
    ...(message.clientId ? { client_marker_id: message.clientId } : {}),
    attachments: message.attachments.map(attachmentView),
    reactions: message.reactions.map((reaction) => reactionView(world, reaction)),
    reads: readsOf(world, thread, message),
    pinned_date: message.pinned?.at ?? null,
    ...(message.repliedId ? { replied_message_id: message.repliedId } : {}),
    ...(thread.type === "STREAM_THREAD" ? { scope_stream_id: message.scopeStreamId } : {}),
    // Clients keep what isn't named, also the card of a link that an edit has taken out.
    ...(message.updatedAt ? { web_page: null } : {}),
    ...message.extras,
  };
}

/** Lists of messages know only the second in which each was written. */
export const listedMessageView = (world: World, thread: Thread, message: Message): Json => ({
  ...messageView(world, thread, message),
  created_date: Math.floor(message.createdAt / 1000),
});

export function reactionView(world: World, reaction: Message["reactions"][number]): Json {
  return {
    reaction: reaction.emoji,
    user_id: reaction.userId,
    user_name: world.people.get(reaction.userId)?.name ?? world.bots.get(reaction.userId)?.name ?? "",
    reaction_date: reaction.at,
  };
}

/** A message as the lists show it. */
export function previewView(world: World, thread: Thread, message: Message): Json {
  return {
    id: message.id,
    text: message.text,
    type: message.type,
    created_date: message.createdAt,
    sequence: message.sequence,
    author: authorView(world, message.author),
    attachments: message.attachments.map(attachmentView),
    ...(message.extras.sticker ? { sticker: message.extras.sticker } : {}),
    reads: readsOf(world, thread, message),
  };
}

/** The newest message that a list shows to this person; answers to cards are never shown. */
export function lastShownMessage(world: World, thread: Thread, userId: string): Message | null {
  const messages = visibleMessages(world, thread, userId);
  return messages.findLast((message) => message.type !== "digital_message_user_action") ?? null;
}

export function lastMessageView(world: World, thread: Thread, userId: string): Json | null {
  const last = lastShownMessage(world, thread, userId);
  return last && previewView(world, thread, last);
}
