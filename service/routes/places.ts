import { archive, markUnread, type Place, saveDraft, setNotifications } from "../data/changes/places.ts";
import { readStream, readThread } from "../data/changes/readThread.ts";
import type { NotificationType, ReplyQuote } from "../data/records.ts";
import { type Call, NO_CONTENT, Refusal, type Route, route } from "../server/route.ts";
import { idOf, textOf } from "./input.ts";
import { streamOf, threadOf, threadRoutes } from "./pathTargets.ts";

/** The same states belong to conversations and to whole streams. */
function placeRoutes(method: string, below: string, handle: (call: Call, place: Place) => unknown): Route[] {
  return [
    ...threadRoutes(method, below, (call) => handle(call, { thread: threadOf(call) })),
    route(method, `/streams/:stream${below}`, (call) => handle(call, { stream: streamOf(call) })),
  ];
}

const MODES: unknown[] = ["ALL", "PARTICIPATING", "MENTIONS"];

function settle({ world, userId, body }: Call, place: Place): unknown {
  const { type, muted_until_date: until } = body;
  const isPersonal = "thread" in place && place.thread.type === "PERSONAL_CHAT";
  const isKnown = type === undefined || type === null || MODES.includes(type);
  if (!isKnown || (isPersonal && type === "PARTICIPATING"))
    throw new Refusal(422, "INVALID_NOTIFICATION_TYPE");
  if (until !== undefined && until !== null && typeof until !== "number") {
    throw new Refusal(400, "INVALID_MUTED_UNTIL");
  }
  return setNotifications(world, place, userId, {
    type: type as NotificationType | null | undefined,
    mutedUntil: until,
  });
}

/** Dialogs of bridges are read up to a message, the others as a whole. */
function read({ world, userId, body }: Call, place: Place): number {
  if ("stream" in place) return readStream(world, place.stream, userId);
  const { thread } = place;
  return readThread(world, thread, userId, thread.log.get(idOf(body.message_id) ?? "")?.sequence);
}

function write(call: Call): unknown {
  const { world, userId, body } = call;
  const thread = threadOf(call);
  const quote = body.reply_quote as ReplyQuote | null | undefined;
  return saveDraft(world, thread, userId, {
    text: textOf(body.text) ?? "",
    repliedId: idOf(body.reply_message_id),
    quote: quote ?? null,
    updatedAt: world.clock.now(),
  });
}

const drafts = { feature: "drafts" } as const;

export const placeStateRoutes: Route[] = [
  ...placeRoutes("POST", "/read", (call, place) => ({ marked_count: read(call, place) })),
  ...placeRoutes("PUT", "/unread_mark", ({ world, userId }, place) => {
    markUnread(world, place, userId, true);
    return { marked_unread: true };
  }),
  ...placeRoutes("DELETE", "/unread_mark", ({ world, userId }, place) => {
    markUnread(world, place, userId, false);
    return { marked_unread: false };
  }),
  ...placeRoutes("PUT", "/archive", ({ world, userId }, place) => ({
    archived_date: archive(world, place, userId, true),
  })),
  ...placeRoutes("DELETE", "/archive", ({ world, userId }, place) => ({
    archived_date: archive(world, place, userId, false),
  })),
  ...placeRoutes("PUT", "/notifications", settle),
  ...placeRoutes("DELETE", "/notifications", ({ world, userId }, place) => {
    setNotifications(world, place, userId, { type: null, mutedUntil: null });
    return { type: null };
  }),
  ...threadRoutes("PUT", "/composer_draft", write, drafts),
  ...threadRoutes(
    "DELETE",
    "/composer_draft",
    (call) => {
      saveDraft(call.world, threadOf(call), call.userId, null);
      return NO_CONTENT;
    },
    drafts,
  ),
];
