import type { Call, CallInvite } from "../calls.ts";
import type { Json, Message, Thread } from "../records.ts";
import { threadTitle } from "../views/chats.ts";
import type { World } from "../world.ts";

/** A reader needs to withdraw only what may still be on a screen. */
const MOST_WITHDRAWN = 50;

/** To every browser that has given the person a token. `data` holds only texts, as push services take nothing else. */
function sendPush(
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

function placeOf(world: World, { id, placements }: Thread): Record<string, string> {
  const { spaces, streams } = world;
  const streamId = placements[0]?.streamId;
  if (!streamId) return { thread_id: id, url: `${world === spaces.personal ? "/me" : ""}/chats/${id}` };
  const stream = { stream_id: streamId, stream_title: streams.get(streamId)?.title ?? "" };
  return { thread_id: id, url: `/streams/${streamId}/threads/${id}`, ...stream };
}

export function pushMessage(world: World, thread: Thread, message: Message, userId: string): void {
  if (!world.pushTokens.get(userId)?.size) return;
  const author = message.author?.kind === "user" ? world.people.get(message.author.id) : undefined;
  const title = threadTitle(world, thread, userId);
  sendPush(world, userId, {
    notification: { title, body: bodyOf(message) },
    data: {
      event_type: "thread_message_created",
      message_id: message.id,
      created_at: String(message.createdAt),
      ...placeOf(world, thread),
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

/** A call rings there too, until it has been answered or is over. */
export function pushInvite(
  world: World,
  { id, thread }: Pick<Call, "id" | "thread">,
  invite: CallInvite,
  event_type: "call_invite" | "call_invite_cancelled",
): void {
  const title = threadTitle(world, thread, invite.inviteeId);
  sendPush(world, invite.inviteeId, {
    ...(event_type === "call_invite" ? { notification: { title, body: "Входящий звонок" } } : {}),
    data: { event_type, invite_id: invite.id, call_id: id, ...placeOf(world, thread) },
  });
}
