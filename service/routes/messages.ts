import {
  deleteAttachment,
  deleteMessage,
  editMessage,
  pinMessage,
  tellChanged,
} from "../data/changes/changeMessage.ts";
import { writeToChannel } from "../data/changes/channels.ts";
import { announceUpdate } from "../data/changes/messageEvents.ts";
import { findSent, type NewMessage, publish, sendMessage } from "../data/changes/sendMessage.ts";
import { shareWithAll } from "../data/changes/shareMessage.ts";
import { setDelivery } from "../data/delivery.ts";
import { differenceView } from "../data/difference.ts";
import { type MessagePage, type PageStart, readAround, readCursor, readPage } from "../data/messagePages.ts";
import type { BridgeDialog, Message, ReplyQuote, Thread } from "../data/records.ts";
import { accessDenied, moderates, requireNoBlock, seesMessage } from "../data/rights.ts";
import { dialogOf } from "../data/views/bridges.ts";
import { listedMessageView, messageView } from "../data/views/messages.ts";
import { authorView } from "../data/views/people.ts";
import { type Call, NO_CONTENT, Refusal, type Route } from "../server/route.ts";
import { attachmentsOf } from "./attachments.ts";
import { channelThreadsOf, idOf, jsonOf, numberIn, recordsOf, textOf } from "./input.ts";
import { threadOf, threadRoutes } from "./pathTargets.ts";
import { stickerToSend } from "./stickers.ts";

const NEWEST: PageStart = { direction: "older", sequence: Number.MAX_SAFE_INTEGER, only: null };

function list(call: Call): unknown {
  const { world, userId, query } = call;
  const thread = threadOf(call);
  const after = query.get("after_sequence");
  const cursor = query.get("cursor");
  if (after !== null || cursor?.startsWith("since.")) {
    if (world.missingFeatures.has("difference")) throw new Refusal(404, "ROUTE_NOT_FOUND");
    const since = cursor ? { cursor } : { after: Number(after) };
    const difference = differenceView(world, thread, userId, since, numberIn(query, "limit", 500, 500));
    if (!difference) throw new Refusal(400, "INVALID_CURSOR");
    return difference;
  }
  const limit = Math.max(numberIn(query, "limit", 50, 200), 1);
  const around = query.get("around");
  if (around !== null && !world.missingFeatures.has("window_paging")) {
    const anchor = thread.log.get(idOf(around) ?? "");
    const isKnown = anchor && seesMessage(world, thread, anchor, userId);
    const page = isKnown
      ? readAround(world, thread, userId, anchor, limit)
      : { previous: null, ...readPage(world, thread, userId, NEWEST, limit) };
    return { ...pageView(call, thread, page), anchor_id: isKnown ? anchor.id : null };
  }
  return pageView(call, thread, readPage(world, thread, userId, startOf(call, thread), limit));
}

export function startOf({ query }: Call, thread: Thread): PageStart {
  const cursor = query.get("cursor");
  if (cursor) {
    const start = readCursor(cursor);
    if (!start) throw new Refusal(400, "INVALID_CURSOR");
    return start;
  }
  const before = query.get("before_message_id");
  const after = query.get("after_message_id");
  const side = idOf(before ?? after);
  if (side) {
    const message = thread.log.get(side);
    if (!message) throw new Refusal(404, "MESSAGE_NOT_FOUND");
    return { direction: before ? "older" : "newer", sequence: message.sequence, only: null };
  }
  return { ...NEWEST, only: query.get("only") };
}

function pageView({ world }: Call, thread: Thread, page: MessagePage) {
  return {
    messages: page.messages.map((message) => listedMessageView(world, thread, message)),
    next_cursor: page.next,
    ...(page.previous !== undefined && !world.missingFeatures.has("window_paging")
      ? { prev_cursor: page.previous }
      : {}),
  };
}

export function messageOf({ world, params, userId }: Call, thread: Thread): Message {
  const message = thread.log.get(idOf(params.message) ?? "");
  if (!message || !seesMessage(world, thread, message, userId)) throw new Refusal(404, "MESSAGE_NOT_FOUND");
  return message;
}

function requireWritable({ world, userId }: Call, thread: Thread): void {
  if (thread.type === "SYSTEM_CHAT") throw new Refusal(403, "SYSTEM_CHAT_READ_ONLY");
  requireNoBlock(world, thread, userId);
}

function quoteOf(body: Call["body"], replied: Message | undefined): ReplyQuote | null {
  if (body.reply_quote === undefined || body.reply_quote === "") return null;
  const quote = jsonOf(body.reply_quote) as Partial<ReplyQuote> | null | undefined;
  if (quote === null) return null;
  const { text, offset } = quote ?? {};
  if (typeof text !== "string" || !Number.isInteger(offset) || offset === undefined || !replied) {
    throw new Refusal(400, "INVALID_REPLY_QUOTE");
  }
  if (replied.text?.slice(offset, offset + text.length) !== text)
    throw new Refusal(400, "INVALID_REPLY_QUOTE");
  return { text, offset };
}

function post(call: Call): unknown {
  const thread = threadOf(call);
  return messageView(call.world, thread, postMessageFrom(call, thread));
}

export function postMessageFrom(call: Call, thread: Thread): Message {
  const { world, userId, body, params } = call;
  const clientId = textOf(body.client_id ?? body.client_marker_id);
  // Before any check: it was accepted once, whatever has happened since.
  const known = clientId ? findSent(world, thread, userId, clientId) : undefined;
  if (known) return known;
  requireWritable(call, thread);
  const text = textOf(body.text);
  const repliedId = idOf(body.reply_message_id) || null;
  const replied = repliedId ? thread.log.get(repliedId) : undefined;
  if (repliedId && !replied) throw new Refusal(400, "INVALID_REPLY_MESSAGE_ID");
  const quote = quoteOf(body, replied);
  const publishTo = dialogsOf(call);
  // This uses the uploads up, so what can be refused without them comes first.
  const attachments = attachmentsOf(call, thread);
  const forwardedId = idOf(body.forwarded_message_id) || null;
  const sticker = body.sticker_id ? stickerToSend(world, userId, body.sticker_id) : null;
  if (sticker && (text?.trim() || attachments.length > 0)) throw new Refusal(400, "STICKER_WITH_CONTENT");
  if (!text?.trim() && attachments.length === 0 && !forwardedId && !sticker)
    throw new Refusal(400, "TEXT_REQUIRED");
  const type = textOf(body.type) ?? "message";
  if (type === "digital_message_user_action" && thread.bots.length === 0) {
    throw new Refusal(400, "NO_DIGITAL_USER_IN_CHAT");
  }
  const sent = sendMessage(world, userId, thread, {
    text,
    type,
    clientId,
    repliedId,
    quote,
    attachments,
    toAll: body.audience === "all",
    streamId: idOf(params.stream),
    publishTo,
    ...(sticker ? { extras: { sticker } } : {}),
    ...(forwardedId ? forwardedContent(call, forwardedId, text) : {}),
  });
  publishToChannels(call, thread, sent);
  return sent;
}

/** The channel says it in its own name. */
function publishToChannels({ world, body }: Call, thread: Thread, message: Message): void {
  const published = channelThreadsOf(world, body.published_channel_threads) ?? [];
  if (published.length === 0) return;
  for (const { channel, thread: outside } of published) {
    writeToChannel(world, channel, outside, message.text ?? "", { attachments: message.attachments });
  }
  message.extras.published_channels = published.map(
    ({ channel: { id, name }, thread: { id: thread_id } }) => ({
      channel: { id, name },
      thread_id,
    }),
  );
  announceUpdate(world, thread, message);
}

/** The dialogs of bridges to which a message goes as well. */
function dialogsOf({ world, userId, body }: Call): BridgeDialog[] {
  const named = recordsOf(jsonOf(body.published_bridge_threads)) ?? [];
  // Clients name channels under both names.
  const bridges = named.filter(({ bridge_id }) => !world.channels.has(idOf(bridge_id) ?? ""));
  return bridges.map(({ bridge_id, thread_id }) => {
    const bridge = world.bridges.get(idOf(bridge_id) ?? "");
    const id = idOf(thread_id) ?? "";
    const dialog = bridge?.dialogs.get(id) ?? dialogOf(world, world.threads.get(id) ?? { outside: null });
    if (!dialog) throw new Refusal(400, "BRIDGE_THREAD_NOT_FOUND");
    if (!dialog.thread.userIds.includes(userId)) throw accessDenied();
    return dialog;
  });
}

function publishAgain(call: Call): unknown {
  const { world } = call;
  const thread = threadOf(call);
  const message = messageOf(call, thread);
  const dialogs = dialogsOf(call);
  for (const dialog of dialogs) setDelivery(world, dialog, message, "PENDING");
  announceUpdate(world, thread, message);
  publish(world, thread, message, dialogs);
  publishToChannels(call, thread, message);
  return messageView(world, thread, message);
}

/** A forwarded message comes with its files, and names who wrote it first; the comment stands above it. */
function forwardedContent({ world, userId }: Call, id: string, comment: string | null): NewMessage {
  for (const thread of world.threads.values()) {
    const message = thread.log.get(id);
    if (!message || !seesMessage(world, thread, message, userId)) continue;
    const { forwarded_from: first, sticker } = message.extras;
    return {
      text: [comment?.trim(), message.text].filter(Boolean).join("\n\n") || null,
      attachments: message.attachments,
      extras: {
        forwarded_message_id: id,
        forwarded_from: first ?? authorView(world, message.author),
        ...(sticker ? { sticker } : {}),
      },
    };
  }
  throw new Refusal(404, "MESSAGE_NOT_FOUND");
}

function patch(call: Call): unknown {
  const { world, userId, body } = call;
  const thread = threadOf(call);
  const message = messageOf(call, thread);
  requireWritable(call, thread);
  if (typeof body.pin === "boolean") pinMessage(world, thread, message, userId, body.pin);
  const changesContent = body.text !== undefined || body.web_page === null;
  if (changesContent && message.author?.id !== userId) throw accessDenied();
  if (changesContent && message.extras.sticker) throw new Refusal(400, "STICKER_MESSAGE_NOT_EDITABLE");
  if (body.web_page === null) {
    message.extras.web_page = null;
    tellChanged(world, thread, message);
  }
  editText(call, thread, message);
  return messageView(world, thread, message);
}

export function editText({ world, userId, body }: Call, thread: Thread, message: Message): void {
  const text = textOf(body.text);
  if (text === null) return;
  if (message.author?.id !== userId) throw accessDenied();
  if (!text.trim() && message.attachments.length === 0) throw new Refusal(400, "TEXT_REQUIRED");
  editMessage(world, thread, message, text);
}

function requireDeletable({ world, userId }: Call, thread: Thread, message: Message): void {
  if (message.author?.id !== userId && !moderates(world, thread, userId)) throw accessDenied();
}

function remove(call: Call): unknown {
  const thread = threadOf(call);
  const message = messageOf(call, thread);
  requireDeletable(call, thread, message);
  deleteMessage(call.world, thread, message);
  return NO_CONTENT;
}

function removeAttachment(call: Call): unknown {
  const thread = threadOf(call);
  const message = messageOf(call, thread);
  requireDeletable(call, thread, message);
  const id = idOf(call.params.attachment) ?? "";
  if (!message.attachments.some((attachment) => attachment.id === id))
    throw new Refusal(404, "ATTACHMENT_NOT_FOUND");
  deleteAttachment(call.world, thread, message, id);
  return NO_CONTENT;
}

function complain(call: Call): unknown {
  messageOf(call, threadOf(call));
  return NO_CONTENT;
}

function shareAll(call: Call): unknown {
  const { world, userId } = call;
  const thread = threadOf(call);
  const message = messageOf(call, thread);
  if (message.author?.id !== userId && !moderates(world, thread, userId)) throw accessDenied();
  shareWithAll(world, thread, message);
  return messageView(world, thread, message);
}

export const messageRoutes: Route[] = [
  ...threadRoutes("GET", "/messages", list),
  ...threadRoutes("POST", "/messages", post),
  ...threadRoutes("PATCH", "/messages/:message", patch),
  ...threadRoutes("DELETE", "/messages/:message", remove),
  ...threadRoutes("DELETE", "/messages/:message/attachments/:attachment", removeAttachment),
  ...threadRoutes("POST", "/messages/:message/complaint", complain),
  ...threadRoutes("POST", "/messages/:message/publish", publishAgain),
  ...threadRoutes("POST", "/messages/:message/share-all", shareAll),
];
