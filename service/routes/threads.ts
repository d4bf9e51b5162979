import { deleteDialog } from "../data/changes/bridges.ts";
import type { Attachment, Thread } from "../data/records.ts";
import { accessDenied, isGuest } from "../data/rights.ts";
import { announceThread } from "../data/topics.ts";
import { dialogOf, linkedDialogView } from "../data/views/bridges.ts";
import { threadView } from "../data/views/threads.ts";
import type { World } from "../data/world.ts";
import { type Call, NO_CONTENT, Refusal, type Route } from "../server/route.ts";
import { fileAnswer } from "./attachments.ts";
import { patchChat, removeChat } from "./chats.ts";
import { idOf } from "./input.ts";
import { bridgeOf, threadOf, threadRoutes } from "./pathTargets.ts";
import { patchStreamThread, removeStreamThread } from "./streamThreads.ts";

function show(call: Call): unknown {
  const { world, userId, params } = call;
  const dialog = dialogOf(world, threadOf(call));
  if (dialog) return linkedDialogView(world, dialog, userId);
  return threadView(world, threadOf(call), userId, idOf(params.stream) ?? undefined);
}

const filesOf = (thread: Thread) => [
  ...thread.log.all.flatMap(({ attachments, callFiles = [] }) => [...attachments, ...callFiles]),
  ...thread.documents.flatMap(({ attachments }) => attachments),
];

/** A file that can be had right now. */
export function attachmentIn(world: World, thread: Thread, wanted: string | undefined): Attachment {
  const id = idOf(wanted);
  const attachment = filesOf(thread).find((file) => file.id === id);
  if (!attachment || attachment.uploadStatus === "FAILED") throw new Refusal(404, "ATTACHMENT_NOT_FOUND");
  if (attachment.uploadStatus === "UPLOADING") throw new Refusal(409, "ATTACHMENT_NOT_READY");
  if (attachment.expiresAt && attachment.expiresAt <= world.clock.now()) {
    throw new Refusal(410, "ATTACHMENT_EXPIRED");
  }
  return attachment;
}

const download = (call: Call): unknown =>
  fileAnswer(attachmentIn(call.world, threadOf(call), call.params.attachment));

function patch(call: Call): unknown {
  const thread = threadOf(call);
  return thread.type === "STREAM_THREAD" ? patchStreamThread(call, thread) : patchChat(call, thread);
}

function remove(call: Call): unknown {
  const { world } = call;
  const thread = threadOf(call);
  const dialog = dialogOf(world, thread);
  if (dialog) {
    deleteDialog(world, bridgeOf({ ...call, params: { bridge: thread.outside?.bridgeId ?? "" } }), dialog);
    return NO_CONTENT;
  }
  return thread.type === "STREAM_THREAD" ? removeStreamThread(call, thread) : removeChat(call, thread);
}

function removeTag(call: Call): unknown {
  const thread = threadOf(call);
  if (isGuest(call.world, thread, call.userId)) throw accessDenied();
  const rest = thread.tags.filter(({ id }) => id !== call.params.tag);
  if (rest.length === thread.tags.length) throw new Refusal(404, "TAG_NOT_FOUND");
  thread.tags = rest;
  announceThread(call.world, thread, "thread_tag_removed", { thread_id: thread.id });
  return NO_CONTENT;
}

function removeLink(call: Call): unknown {
  const thread = threadOf(call);
  const rest = thread.links.filter(({ id }) => id !== call.params.link);
  if (rest.length === thread.links.length) throw new Refusal(404, "LINK_NOT_FOUND");
  thread.links = rest;
  announceThread(call.world, thread, "thread_link_removed", { thread_id: thread.id });
  return NO_CONTENT;
}

export const threadBasicRoutes: Route[] = [
  ...threadRoutes("GET", "", show),
  ...threadRoutes("PATCH", "", patch),
  ...threadRoutes("DELETE", "", remove),
  ...threadRoutes("DELETE", "/tags/:tag", removeTag),
  ...threadRoutes("DELETE", "/links/:link", removeLink),
  ...threadRoutes("GET", "/attachments/:attachment", download),
];
