import {
  convertChat,
  createChat,
  deleteChat,
  handOver,
  inviteToChat,
  requireGroup,
  setAdmins,
  setAgents,
  setBots,
  setChatUsers,
  tellChatChanged,
} from "../data/changes/chats.ts";
import { checkTitle, firstStatus } from "../data/changes/streamThreads.ts";
import type { Json, Thread } from "../data/records.ts";
import { accessDenied, isThreadAdmin } from "../data/rights.ts";
import { unreadOf } from "../data/unread.ts";
import { chatRowView } from "../data/views/chats.ts";
import { lastShownMessage } from "../data/views/messages.ts";
import { chatsOf } from "../data/views/overview.ts";
import { threadView } from "../data/views/threads.ts";
import type { World } from "../data/world.ts";
import { type Call, NO_CONTENT, Refusal, type Route, route } from "../server/route.ts";
import { avatarFrom } from "./avatars.ts";
import { botsOf, idOf, idsOf, numberIn, textOf } from "./input.ts";
import { threadOf } from "./pathTargets.ts";
import { applyCallSettings } from "./streamThreads.ts";

/** Its details have to be asked for. */
function newChatView(world: World, chat: Thread, userId: string): Json {
  const { id, type, title, created_date, updated_date, users, agents } = chatRowView(world, chat, userId);
  return { id, type, title, created_date, updated_date, users, agents };
}

export function postChat({ world, userId, body }: Call): unknown {
  if (body.type !== "PERSONAL_CHAT" && body.type !== "GROUP_CHAT") throw new Refusal(400, "INVALID_TYPE");
  const chat = createChat(world, userId, {
    type: body.type,
    title: textOf(body.title),
    userIds: idsOf(body.user_ids) ?? [],
    bots: botsOf(body.digital_users) ?? [],
    agentIds: idsOf(body.agent_ids) ?? undefined,
  });
  return newChatView(world, chat, userId);
}

/** Name, picture and bots of a group with roles are its admins' business. */
function requireAdmin(chat: Thread, userId: string): void {
  requireGroup(chat);
  if (!isThreadAdmin(chat, userId)) throw accessDenied();
}

export function patchChat(call: Call, chat: Thread): unknown {
  const { world, userId, body } = call;
  const avatar = avatarFrom(call);
  if (avatar !== undefined) {
    requireAdmin(chat, userId);
    chat.avatarUrl = avatar;
  }
  if (body.title !== undefined) {
    requireAdmin(chat, userId);
    chat.title = body.title === null ? null : checkTitle(body.title);
  }
  if (body.owner_id !== undefined) {
    const owner = idOf(body.owner_id);
    if (!owner) throw new Refusal(400, "INVALID_OWNER_ID");
    handOver(chat, userId, owner);
  }
  if (body.admin_ids !== undefined) {
    const admins = idsOf(body.admin_ids);
    if (!admins) throw new Refusal(400, "INVALID_ADMIN_IDS");
    setAdmins(chat, userId, admins);
  }
  const bots = botsOf(body.digital_users ?? body.digital_user_ids);
  if (bots) {
    requireAdmin(chat, userId);
    setBots(world, chat, bots);
  }
  const agents = idsOf(body.agent_ids);
  if (agents) setAgents(world, chat, agents);
  const people = idsOf(body.user_ids);
  if (people) setChatUsers(world, chat, userId, people);
  applyCallSettings(chat, body);
  tellChatChanged(world, chat);
  return threadView(world, chat, userId);
}

export function removeChat({ world, userId }: Call, chat: Thread): unknown {
  deleteChat(world, chat, userId);
  return NO_CONTENT;
}

function invite(call: Call): unknown {
  const { world, userId, body } = call;
  const chat = inviteToChat(world, threadOf(call), userId, {
    userIds: idsOf(body.user_ids) ?? [],
    bots: botsOf(body.digital_users) ?? [],
    showsHistory: body.show_history === true,
    title: textOf(body.title),
  });
  return threadView(world, chat, userId);
}

function convert(call: Call): unknown {
  const { world, userId, body } = call;
  const chat = threadOf(call);
  const streamId = idOf(body.stream_id);
  if (!streamId) throw new Refusal(400, "INVALID_STREAM_ID");
  const stream = world.streams.get(streamId);
  if (!stream?.userIds.includes(userId)) throw new Refusal(404, "STREAM_NOT_FOUND");
  const status = body.status_id === undefined ? firstStatus(stream) : Number(body.status_id);
  if (status !== null && !stream.statuses.some(({ id }) => id === status))
    throw new Refusal(400, "INVALID_STATUS_ID");
  convertChat(world, chat, userId, stream, textOf(body.title), status);
  return { stream_id: stream.id, thread: { id: chat.id } };
}

export function listChats({ world, userId, query }: Call, view = chatRowView): unknown {
  const at = (chat: Thread) => lastShownMessage(world, chat, userId)?.createdAt ?? chat.createdAt;
  const chats = chatsOf(world, userId).sort((a, b) => at(b) - at(a));
  const limit = numberIn(query, "limit", 50, 200);
  const skip = numberIn(query, "skip", 0, chats.length);
  return {
    threads: chats.slice(skip, skip + limit).map((chat) => view(world, chat, userId)),
    total_count: chats.length,
    limit,
    skip,
    total_unread_messages_count: chats.reduce((sum, chat) => sum + unreadOf(world, chat, userId).count, 0),
  };
}

export const chatRoutes: Route[] = [
  route("POST", "/chats", postChat),
  route("GET", "/chats", listChats, { kind: "registry" }),
  route("POST", "/chats/:thread/users", invite, { textIds: ["user_ids"] }),
  route("POST", "/chats/:thread/convert", convert, { textIds: ["stream_id", "status_id"] }),
];
