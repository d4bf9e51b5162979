/*
 * Fills in the defaults for threads and messages, so that callers name only what differs. The
 * collections are created anew on each call, so no two records share a default list or map.
 */
import { MessageLog } from "./messageLog.ts";
import type { Message, Thread } from "./records.ts";

/** A thread or chat with nothing in it yet but what is given. */
export function newThread(
  given: Pick<Thread, "id" | "type" | "createdAt" | "createdBy" | "userIds"> & Partial<Thread>,
): Thread {
  // The given values are spread last and win over the defaults; a key given explicitly as
  // undefined would therefore wipe out its default.
  return {
    title: null,
    avatarUrl: null,
    updatedAt: given.createdAt,
    bots: [],
    agentIds: [],
    log: new MessageLog(),
    states: new Map(),
    readBefore: 0,
    historyFrom: new Map(),
    documents: [],
    tags: [],
    links: [],
    apps: [],
    contactIds: [],
    channelThreads: [],
    inviteKeys: [],
    callSettings: { recording: false, transcription: false, transcriptionModel: null },
    outside: null,
    roles: null,
    placements: [],
    responsibleId: null,
    deadline: null,
    fields: new Map(),
    ...given,
  };
}

/**
 * The result has no sequence yet: MessageLog.add assigns it.
 */
export function newMessage(given: Pick<Message, "id" | "author" | "createdAt"> & Partial<Message>) {
  return {
    type: "message",
    text: null,
    updatedAt: null,
    clientId: null,
    attachments: [],
    reactions: [],
    pinned: null,
    repliedId: null,
    scopeStreamId: null,
    mentions: [],
    extras: {},
    ...given,
  };
}
