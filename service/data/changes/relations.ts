import { Refusal } from "../../server/route.ts";
import { newId } from "../ids.ts";
import type { Relation, RelationSide, Thread } from "../records.ts";
import { announceThread } from "../topics.ts";
import { relationView } from "../views/relations.ts";
import type { World } from "../world.ts";
import { writeEvent } from "./threadEvents.ts";

function threadsOf(world: World, relation: Relation): [Thread, Thread] | null {
  const [first, second] = relation.sides.map(({ threadId }) => world.threads.get(threadId));
  return first && second ? [first, second] : null;
}

function write(world: World, relation: Relation, userId: string, change: "added" | "removed"): void {
  const [first, second] = threadsOf(world, relation) ?? [];
  if (!first || !second) return;
  for (const [thread, other] of [
    [first, second],
    [second, first],
  ] as const) {
    if (thread.type !== "STREAM_THREAD") continue;
    const type = `thread_${other.outside ? "bridge_" : ""}relation_${change}`;
    const text = change === "added" ? "добавлена" : "снята";
    writeEvent(world, thread, userId, type, `Связь с чатом ${text}: ${other.title ?? ""}`);
  }
}

/** Where relations are a list in the chats themselves, only the lines in them tell of a change. */
const hasEvents = ({ kind }: World) => kind !== "registry";

/** Ties two conversations; from then on each new message of one is copied to the other. */
export function relate(world: World, userId: string, sides: [RelationSide, RelationSide]): Relation {
  const [first, second] = sides;
  if (first.threadId === second.threadId) throw new Refusal(400, "SELF_RELATION_NOT_ALLOWED");
  const known = [...world.relations.values()].find((relation) =>
    sides.every(({ threadId }) => relation.sides.some((side) => side.threadId === threadId)),
  );
  if (known) return known;
  const relation: Relation = { id: newId(), sides, createdAt: world.clock.now() };
  // The lines that tell of it are no messages to be copied.
  write(world, relation, userId, "added");
  world.relations.set(relation.id, relation);
  if (hasEvents(world)) {
    for (const thread of threadsOf(world, relation) ?? []) {
      const payload = { thread_id: thread.id, relation: relationView(world, relation, userId) };
      announceThread(world, thread, "relation_added", payload);
    }
  }
  return relation;
}

export function unrelate(world: World, userId: string, relation: Relation): void {
  world.relations.delete(relation.id);
  if (hasEvents(world)) {
    for (const thread of threadsOf(world, relation) ?? []) {
      announceThread(world, thread, "relation_removed", { thread_id: thread.id, relation_id: relation.id });
    }
  }
  write(world, relation, userId, "removed");
}
