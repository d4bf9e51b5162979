import { linkDialog } from "../data/changes/bridges.ts";
import { relate, unrelate } from "../data/changes/relations.ts";
import type { Json, RelationSide, Thread } from "../data/records.ts";
import { accessDenied, seesThread } from "../data/rights.ts";
import { sideOf } from "../data/sides.ts";
import { relatedThreadsOf, relationsOf, relationView } from "../data/views/relations.ts";
import type { World } from "../data/world.ts";
import { type Call, NO_CONTENT, Refusal, type Route, route } from "../server/route.ts";
import { idOf, pageOf } from "./input.ts";
import { threadOf, threadRoutes } from "./pathTargets.ts";

function sideFrom({ world, userId }: Call, given: Json | undefined): RelationSide {
  if (given?.type === "bridge_dialog") return sideOf(outsideThread(world, userId, given));
  const isKnown = given?.type === "stream_thread" || given?.type === "thread" || given?.type === "chat";
  const thread = isKnown ? world.threads.get(idOf(given.thread_id ?? given.chat_id) ?? "") : undefined;
  if (!thread) throw new Refusal(400, given ? "RELATION_SIDE_NOT_FOUND" : "INVALID_RELATION_SIDES");
  if (!seesThread(world, thread, userId)) throw accessDenied();
  if (thread.type === "PERSONAL_CHAT" || thread.type === "SYSTEM_CHAT") {
    throw new Refusal(400, "RELATION_SIDE_NOT_ALLOWED");
  }
  return sideOf(thread);
}

/** The dialog is opened as a thread for it. */
function outsideThread(world: World, userId: string, given: Json): Thread {
  const bridge = world.bridges.get(idOf(given.bridge_id) ?? "");
  const dialog = bridge?.dialogs.get(idOf(given.thread_id) ?? "");
  if (!dialog) throw new Refusal(400, "BRIDGE_THREAD_NOT_FOUND");
  if (!seesThread(world, dialog.thread, userId)) throw accessDenied();
  if (dialog.link === "possible") linkDialog(dialog);
  return dialog.thread;
}

function create(call: Call): unknown {
  const { sides } = call.body;
  if (!Array.isArray(sides) || sides.length !== 2) throw new Refusal(400, "INVALID_RELATION_SIDES");
  const relation = relate(call.world, call.userId, [sideFrom(call, sides[0]), sideFrom(call, sides[1])]);
  return relationView(call.world, relation, call.userId);
}

function remove({ world, userId, params }: Call): unknown {
  const relation = world.relations.get(idOf(params.relation) ?? "");
  if (!relation) throw new Refusal(404, "RELATION_NOT_FOUND");
  const isOwn = relation.sides.some(({ threadId }) => {
    const thread = world.threads.get(threadId);
    return thread && seesThread(world, thread, userId);
  });
  if (!isOwn) throw accessDenied();
  unrelate(world, userId, relation);
  return NO_CONTENT;
}

function list(call: Call): unknown {
  const { world, userId, query } = call;
  const view = world.kind === "registry" ? relatedThreadsOf : relationsOf;
  const { items, next } = pageOf(query, view(world, threadOf(call), userId));
  return { threads: items, next_cursor: next };
}

const relations = { feature: "relations" } as const;

export const relationRoutes: Route[] = [
  ...threadRoutes("GET", "/relations", list, relations),
  route("POST", "/relations", create, relations),
  route("DELETE", "/relations/:relation", remove, relations),
];
