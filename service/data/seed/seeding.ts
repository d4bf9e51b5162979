import { seededId, seededPlaceId } from "../ids.ts";
import { mentionsIn } from "../mentions.ts";
import { newMessage, newThread } from "../newThread.ts";
import type { AuthorRef, Message, Thread } from "../records.ts";
import { threadState } from "../states.ts";
import type { World } from "../world.ts";
import { personId } from "./people.ts";
import { createRandom, type Random } from "./random.ts";

export const MINUTE = 60_000;
export const HOUR = 60 * MINUTE;
export const DAY = 24 * HOUR;

/** What everybody who writes a piece of the demo world works with. */
export class Seeding {
  readonly now: number;

  constructor(
    readonly world: World,
    readonly random: Random = createRandom(world.seed),
  ) {
    this.now = world.clock.now();
  }

  /** A stream of chance of its own, so that a change in one place leaves the others as they were. */
  of(name: string): Seeding {
    const number = Number.parseInt(seededId(this.world.seed, name).slice(0, 8), 16);
    return new Seeding(this.world, createRandom(number));
  }

  id(name: string): string {
    return seededId(this.world.seed, name);
  }

  /** For streams and threads. */
  placeId(name: string): string {
    return seededPlaceId(this.world, name);
  }

  person(key: string): string {
    const id = personId(this.world, key);
    if (!this.world.people.has(id)) throw new Error(`Nobody is called ${key}`);
    return id;
  }

  user(key: string): AuthorRef {
    return { kind: "user", id: this.person(key) };
  }

  /** `name` is its key too, when `isKey`. */
  thread(
    name: string,
    given: Pick<Thread, "type" | "createdAt" | "userIds"> & Partial<Thread>,
    isKey = true,
  ): Thread {
    const id = this.placeId(`thread ${name}`);
    const thread = newThread({ id, createdBy: given.userIds[0] ?? "", ...given });
    this.world.threads.set(id, thread);
    const streamId = thread.placements[0]?.streamId;
    if (isKey) {
      this.world.keys.set(name, {
        type: streamId ? "thread" : "chat",
        id,
        ...(streamId ? { stream_id: streamId } : {}),
        path: streamId ? `/streams/${streamId}/threads/${id}` : `/chats/${id}`,
      });
    }
    return thread;
  }

  write(thread: Thread, author: AuthorRef | null, at: number, given: Partial<Message> | string): Message {
    const rest = typeof given === "string" ? { text: given } : given;
    const replied = rest.repliedId ? thread.log.get(rest.repliedId)?.author : null;
    return thread.log.add(
      newMessage({
        id: this.id(`message ${thread.id} ${thread.log.head + 1}`),
        author,
        createdAt: Math.min(at, this.now),
        mentions: [...mentionsIn(this.world, rest.text ?? null), ...(replied ? [replied.id] : [])],
        ...rest,
      }),
    );
  }

  /** These people have read the thread up to `left` messages before its end. */
  read(thread: Thread, keys: readonly string[], left = 0): void {
    const messages = thread.log.all;
    const last = messages[messages.length - 1 - left];
    for (const key of keys) {
      const at = Math.min(
        (last?.createdAt ?? thread.createdAt) + this.random.between(1, 240) * 1000,
        this.now,
      );
      threadState(thread, this.person(key)).reads.push({ sequence: last?.sequence ?? 0, at });
    }
  }

  /** Everybody without a mark of his own has seen all that is there. */
  settle(thread: Thread): void {
    thread.readBefore = thread.log.head;
  }
}
