import type { Json, Message, Thread } from "../records.ts";
import { threadTitle } from "../views/chats.ts";
import type { World } from "../world.ts";

/** A reader needs to withdraw only what may still be on a screen. */
const MOST_WITHDRAWN = 50;

/** To every browser that has given the person a token. `data` holds only texts, as push services take nothing else. */
export function sendPush(
  { pushes, pushTokens }: World,
  userId: string,
  payload: { notification?: Json; data: Record<string, string> },
): void {
  for (const token of pushTokens.get(userId) ?? []) pushes.push({ token, payload });
}

const bodyOf = ({ attachments, extras, text }: Message): string => {
  if (text) return text;
  if (extras.sticker) return "Стикер";
  return attachments.length ? "Вложение" : "Новое сообщение";
};

export function pushMessage(world: World, thread: Thread, message: Message, userId: string): void {
  if (!world.pushTokens.get(userId)?.size) return;
  const streamId = thread.placements[0]?.streamId;
  const author = message.author?.kind === "user" ? world.people.get(message.author.id) : undefined;
  const title = threadTitle(world, thread, userId);
  sendPush(world, userId, {
    notification: { title, body: bodyOf(message) },
    data: {
      ...{ event_type: "thread_message_created", message_id: message.id, thread_id: thread.id },
      created_at: String(message.createdAt),
      url: streamId ? `/streams/${streamId}/threads/${thread.id}` : `/chats/${thread.id}`,
      ...(streamId ? { stream_id: streamId, stream_title: world.streams.get(streamId)?.title ?? "" } : {}),
      // A chat of two is called after the author already.
      ...(author && author.name !== title ? { author_name: author.name } : {}),
      ...(author?.avatarUrl ? { author_avatar_url: author.avatarUrl } : {}),
    },
  });
}

/** What has been read on one device goes from the screens of the others. */
export function withdrawPushes(world: World, thread: Thread, read: readonly Message[], userId: string): void {
  if (!read.length || !world.pushTokens.get(userId)?.size) return;
  const stream_id = thread.placements[0]?.streamId ?? null;
  const items = read
    .slice(-MOST_WITHDRAWN)
    .map(({ id }) => ({ stream_id, thread_id: thread.id, message_id: id }));
  sendPush(world, userId, { data: { event_type: "notification_dismissed", items: JSON.stringify(items) } });
}
