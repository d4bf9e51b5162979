import { takeAddress } from "../data/apps.ts";
import { writeToChannel } from "../data/changes/channels.ts";
import { newPlaceId } from "../data/ids.ts";
import type { Channel, ChannelThread } from "../data/records.ts";
import { accessDenied } from "../data/rights.ts";
import {
  channelMessageView,
  channelThreadView,
  channelView,
  managesChannel,
  pageOf,
  usesChannel,
} from "../data/views/channels.ts";
import { Answer, type Call, NO_CONTENT, Refusal, type Route, registryRoute } from "../server/route.ts";
import { attachmentsOf } from "./attachments.ts";
import { type Catalog, catalogView, contentOf, kindOf, requireWorkspaceAdmin } from "./connected.ts";
import { idOf, idsOf, jsonOf, numberIn, textOf } from "./input.ts";

/** What can be connected, by kind. */
const KINDS: Catalog = [
  ["phone-line", "Телефонная линия", "Звонки на ваш номер прямо в рабочем пространстве"],
  ["site-chat", "Чат на сайте", "Окошко для посетителей сайта"],
  ["mail-box", "Почта", "Письма из вашего ящика"],
  ["sms-line", "SMS", "Короткие сообщения"],
];
function channelOf({ world, userId, params }: Call): Channel {
  const channel = world.channels.get(idOf(params.channel) ?? "");
  if (!channel) throw new Refusal(404, "CHANNEL_NOT_FOUND");
  if (!usesChannel(world, channel, userId)) throw accessDenied();
  return channel;
}

function managedChannel(call: Call): Channel {
  const channel = channelOf(call);
  if (!managesChannel(call.world, channel, call.userId)) throw accessDenied();
  return channel;
}

function createChannel(call: Call): unknown {
  const { world, userId, body } = call;
  requireWorkspaceAdmin(call);
  const globalId = kindOf(body.channel_global_id, KINDS);
  const id = newPlaceId(world);
  const channel: Channel = {
    id,
    ...contentOf(call),
    globalId,
    threads: new Map(),
    address: takeAddress(world, id),
    userIds: idsOf(body.user_ids) ?? [],
    agentIds: idsOf(body.agent_ids) ?? [],
    adminIds: idsOf(body.user_admin_ids) ?? [userId],
  };
  world.channels.set(channel.id, channel);
  return { id, setting_url: pageOf(channel, "/settings") };
}

function changeChannel(call: Call): unknown {
  const { body } = call;
  const channel = managedChannel(call);
  Object.assign(channel, contentOf(call, channel));
  channel.userIds = idsOf(body.user_ids) ?? channel.userIds;
  channel.agentIds = idsOf(body.agent_ids) ?? channel.agentIds;
  channel.adminIds = idsOf(body.user_admin_ids) ?? channel.adminIds;
  return NO_CONTENT;
}

/** One condition about the contact, whose name or number the thread bears. */
function listThreads(call: Call): unknown {
  const { query } = call;
  const channel = channelOf(call);
  const filter = jsonOf(query.get("filter")) as { values?: unknown } | null | undefined;
  const values = Array.isArray(filter?.values)
    ? filter.values.map((value) => String(value).toLowerCase())
    : [];
  const threads = [...channel.threads.values()]
    .filter(
      ({ id, title }) =>
        !values.length || values.some((value) => `${title} ${id}`.toLowerCase().includes(value)),
    )
    .sort((a, b) => (b.messages.at(-1)?.createdAt ?? 0) - (a.messages.at(-1)?.createdAt ?? 0));
  const skip = numberIn(query, "skip", 0, threads.length);
  const page = threads.slice(skip, skip + numberIn(query, "limit", 50, 200));
  return { threads: page.map((thread) => channelThreadView(channel, thread)) };
}

function channelThreadOf({ params }: Call, { threads }: Channel): ChannelThread {
  const thread = threads.get(params.thread ?? "");
  if (!thread) throw new Refusal(404, "THREAD_NOT_FOUND");
  return thread;
}

function listMessages(call: Call): unknown {
  const { query } = call;
  const channel = channelOf(call);
  const messages = channelThreadOf(call, channel).messages.toReversed();
  const skip = numberIn(query, "skip", 0, messages.length);
  const page = messages.slice(skip, skip + numberIn(query, "limit", 50, 200));
  return { messages: page.map((message) => channelMessageView(channel, message)) };
}

function postMessage(call: Call): unknown {
  const { world, body } = call;
  const channel = channelOf(call);
  const attachments = attachmentsOf(call);
  const text = textOf(body.text) ?? "";
  if (!text.trim() && attachments.length === 0) throw new Refusal(400, "TEXT_REQUIRED");
  const repliedId = idOf(body.reply_message_id) || null;
  writeToChannel(world, channel, channelThreadOf(call, channel), text, { attachments, repliedId });
  return NO_CONTENT;
}

/** Open, as pictures in messages are asked for without a token. */
function download({ world, params }: Call): unknown {
  const threads = [...world.spaces.workspaces.values()].flatMap(({ channels }) => [
    ...(channels.get(params.channel ?? "")?.threads.values() ?? []),
  ]);
  const files = threads.flatMap(({ messages }) => messages.flatMap(({ attachments }) => attachments));
  const file = files.find(({ id }) => id === params.file);
  if (!file) throw new Refusal(404, "ATTACHMENT_NOT_FOUND");
  const headers = { "content-type": file.content.contentType };
  return new Answer(file.content.bytes(), { raw: true, headers });
}

export const channelRoutes: Route[] = [
  registryRoute("GET", "/channels", () => ({ channels: catalogView(KINDS) }), { api: "auth-api" }),
  registryRoute("GET", "/channels", ({ world, userId }) => ({
    channels: [...world.channels.values()]
      .filter((channel) => usesChannel(world, channel, userId))
      .map((channel) => channelView(world, channel, userId)),
  })),
  registryRoute("POST", "/channels", createChannel),
  registryRoute("PATCH", "/channels/:channel", changeChannel),
  registryRoute("DELETE", "/channels/:channel", (call) => {
    call.world.channels.delete(managedChannel(call).id);
    return NO_CONTENT;
  }),
  registryRoute("GET", "/channels/:channel/chats", listThreads),
  registryRoute("GET", "/channels/:channel/threads/:thread", (call) => {
    const channel = channelOf(call);
    return channelThreadView(channel, channelThreadOf(call, channel));
  }),
  registryRoute("GET", "/channels/:channel/threads/:thread/messages", listMessages),
  registryRoute("POST", "/channels/:channel/threads/:thread/messages", postMessage),
  registryRoute("GET", "/channels/:channel/files/:file", download, { open: true }),
];
