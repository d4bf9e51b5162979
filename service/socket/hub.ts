import { randomUUID } from "node:crypto";
import type { WebSocket } from "ws";
import { leaveWhenLost } from "../data/changes/calls.ts";
import { allWorlds, personalWorld, workspacesOf } from "../data/spaces.ts";
import type { World } from "../data/world.ts";
import { findWrongField } from "../server/fields.ts";
import { isObject } from "../server/isObject.ts";
import type { Log } from "../server/log.ts";
import { toWire } from "../server/wireIds.ts";
import { Line, type StallEnd } from "./line.ts";
import { countingOf, Track } from "./numbering.ts";
import { announcePresence } from "./presence.ts";
import type { Publisher } from "./publisher.ts";
import { PushRefusal, type TopicCall } from "./topic.ts";
import { TopicFaults } from "./topicFaults.ts";
import type { FoundRule, TopicRules } from "./topicRules.ts";

type Payload = Record<string, unknown>;

interface Connection {
  id: string;
  userId: string;
  deviceId: string;
  openedAt: number;
  line: Line;
  /** The join_ref of each topic that is joined. */
  joins: Map<string, string | null>;
}

export interface ConnectionFilter {
  user?: string;
  device?: string;
}

/** What a push or a join is answered with; null: nothing at all. */
export type SocketReply = { status: "ok" | "error"; response: unknown } | null;

/** All connections, and what each person has been sent on which topic. */
export class Hub implements Publisher {
  readonly faults = new TopicFaults();
  readonly #connections = new Set<Connection>();
  readonly #tracks = new Map<string, Map<string, Track>>();
  /** By topic and person: events that wait for a later one to overtake them. */
  readonly #overtaken = new Map<string, { event: string; json: string }[]>();
  #queue: (() => void)[] = [];

  constructor(
    readonly world: () => World,
    private readonly rules: TopicRules,
    private readonly log: Log,
  ) {}

  // --- what routes and the world send ---

  tell(userId: string, topic: string, event: string, payload: Payload): void {
    this.#emit([userId], topic, event, payload);
  }

  announce(topic: string, event: string, payload: Payload, only?: (userId: string) => boolean): void {
    const listeners = this.listeners(topic);
    this.#emit(only ? listeners.filter(only) : listeners, topic, event, payload);
  }

  revoke(userId: string, topicPrefix: string, reason: string): void {
    const isUnder = (topic: string) => topic === topicPrefix || topic.startsWith(`${topicPrefix}:`);
    this.#enqueue(() => {
      for (const [topic, tracks] of this.#tracks) if (isUnder(topic)) tracks.delete(userId);
      const joined = this.#of({ user: userId }).flatMap(({ joins }) => [...joins.keys()]);
      for (const topic of new Set(joined.filter(isUnder)))
        this.endTopic(topic, userId, "relay_lost", { reason });
    });
  }

  isConnected(userId: string): boolean {
    return this.#of({ user: userId }).length > 0;
  }

  /** Everybody who is on a topic, or was, and may ask later what he has missed. */
  listeners(topic: string): string[] {
    const joined = [...this.#connections].filter(({ joins }) => joins.has(topic)).map(({ userId }) => userId);
    return [...new Set([...(this.#tracks.get(topic)?.keys() ?? []), ...joined])];
  }

  /** Returns how many connections get it. */
  emitRaw(userIds: string[], topic: string, event: string, payload: Payload, isNumbered: boolean): number {
    this.#emit(userIds, topic, event, payload, isNumbered);
    return [...this.#connections].filter(({ joins, userId }) => joins.has(topic) && userIds.includes(userId))
      .length;
  }

  #emit(userIds: string[], topic: string, event: string, payload: Payload, isNumbered = true): void {
    if (!userIds.length) return;
    // Written down now: the records behind it may change before it is sent, or sent again.
    const json = JSON.stringify(toWire(this.world(), payload, event));
    this.#enqueue(() => {
      for (const userId of userIds) this.#deliver(userId, topic, event, json, isNumbered);
    });
  }

  #deliver(userId: string, topic: string, event: string, json: string, isNumbered: boolean): void {
    const world = this.world();
    const track = this.#tracks.get(topic)?.get(userId);
    const counts = track && isNumbered && !world.missingFeatures.has("numbering");
    const numbered = counts ? track.add(event, json, world.clock.now()).json : json;
    if (counts && this.faults.take("skip", topic, userId) !== null) return;
    const key = `${topic} ${userId}`;
    const due = [{ event, json: numbered }, ...(this.#overtaken.get(key) ?? [])];
    if (this.faults.take("reorder", topic, userId) !== null) {
      this.#overtaken.set(key, due);
      return;
    }
    this.#overtaken.delete(key);
    for (const one of due) this.#sendToPerson(userId, topic, one.event, one.json);
  }

  // Events go out after the answer to the call that caused them, in the order in which they happened.
  #enqueue(run: () => void): void {
    if (!this.#queue.length) setImmediate(() => this.flush());
    this.#queue.push(run);
  }

  flush(): void {
    const queue = this.#queue;
    this.#queue = [];
    for (const run of queue) run();
  }

  // --- connections ---

  connect(socket: WebSocket, userId: string, deviceId: string): void {
    const connection: Connection = {
      id: randomUUID(),
      userId,
      deviceId,
      openedAt: this.world().clock.now(),
      joins: new Map(),
      line: new Line(
        socket,
        (text) => this.#receive(connection, text),
        (code, reason) => {
          if (!this.#connections.delete(connection)) return;
          this.log.add({ kind: "close", user: userId, status: code, event: reason });
          const isElsewhere = allWorlds(this.world()).some(({ publisher }) => publisher.isConnected(userId));
          if (!isElsewhere) announcePresence(this.world(), userId, false);
          if (!this.isConnected(userId)) leaveWhenLost(this.world(), userId);
        },
      ),
    };
    this.#connections.add(connection);
    announcePresence(this.world(), userId, true);
  }

  list() {
    return [...this.#connections].map(({ deviceId, id, joins, openedAt, userId }) => ({
      id,
      user: userId,
      device_id: deviceId,
      topics: [...joins.keys()],
      opened_at: openedAt,
    }));
  }

  close(filter: ConnectionFilter, code: number, reason: string): number {
    const closing = this.#of(filter);
    for (const { line } of closing) line.close(code, reason);
    return closing.length;
  }

  tear(filter: ConnectionFilter = {}): number {
    const torn = this.#of(filter);
    for (const { line } of torn) line.tear();
    return torn.length;
  }

  stall(filter: ConnectionFilter, ms: number, end: StallEnd): number {
    const stalled = this.#of(filter);
    for (const { line } of stalled) line.stall(ms, end);
    return stalled.length;
  }

  /** Parts with everybody at once; what still comes from them belongs to a world that is gone. */
  dismiss(): void {
    const dismissed = [...this.#connections];
    this.#connections.clear();
    for (const { line } of dismissed) line.close(1000, "");
  }

  /** Events are numbered from the beginning again; clients learn it when they join. */
  startAnew(): void {
    this.#tracks.clear();
    this.#overtaken.clear();
    this.#queue = [];
    this.faults.clear();
  }

  #of({ device, user }: ConnectionFilter): Connection[] {
    return [...this.#connections].filter(
      ({ deviceId, userId }) => (!user || user === userId) && (!device || device === deviceId),
    );
  }

  // --- topics ---

  track(topic: string, userId: string): Track | undefined {
    return this.#tracks.get(topic)?.get(userId);
  }

  /** Ends a topic for everybody on it or for one of them; `event` tells how. */
  endTopic(topic: string, userId: string | null, event: string, payload: Payload = {}): void {
    for (const connection of this.#of({ user: userId ?? undefined })) {
      if (!connection.joins.has(topic)) continue;
      this.#send(connection, topic, event, JSON.stringify(payload));
      connection.joins.delete(topic);
    }
  }

  /** To everybody on the topic or to one of them, as it stands. */
  sendNow(topic: string, userId: string | null, event: string, json: string): void {
    for (const listener of userId ? [userId] : this.listeners(topic)) {
      this.#sendToPerson(listener, topic, event, json);
    }
  }

  #sendToPerson(userId: string, topic: string, event: string, json: string): void {
    const joined = this.#of({ user: userId }).filter(({ joins }) => joins.has(topic));
    for (const connection of joined) this.#send(connection, topic, event, json);
    if (joined.length) this.#logEvent(userId, topic, event, json);
  }

  #logEvent(user: string, topic: string, event: string, json: string): void {
    this.log.add({
      kind: "event",
      user,
      topic,
      event,
      get payload() {
        return JSON.parse(json) as unknown;
      },
    });
  }

  #send({ joins, line }: Connection, topic: string, event: string, json: string): void {
    const joinRef = JSON.stringify(joins.get(topic) ?? null);
    line.send(`[${joinRef},null,${JSON.stringify(topic)},${JSON.stringify(event)},${json}]`);
  }

  // --- frames of clients ---

  #receive(connection: Connection, text: string): void {
    if (!this.#connections.has(connection)) return;
    let frame: unknown;
    try {
      frame = JSON.parse(text);
    } catch {
      frame = null;
    }
    const [joinRef, ref, topic, event, sent] = Array.isArray(frame) ? frame : [];
    if (typeof topic !== "string" || typeof event !== "string") {
      connection.line.close(1003, "not a frame");
      return;
    }
    this.flush();
    const payload = isObject(sent) ? sent : {};
    const answer = (reply: SocketReply) => {
      if (!reply) return;
      const { response, status } = reply;
      connection.line.send(
        JSON.stringify([
          joinRef ?? null,
          ref ?? null,
          topic,
          "phx_reply",
          { status, response: response ?? {} },
        ]),
      );
    };
    if (topic === "phoenix" && event === "heartbeat") {
      connection.line.keepAlive();
      answer({ status: "ok", response: {} });
    } else if (event === "phx_join") {
      this.#join(connection, topic, joinRef ?? null, payload, answer);
    } else if (event === "phx_leave") {
      connection.joins.delete(topic);
      answer({ status: "ok", response: {} });
    } else if (connection.joins.has(topic)) {
      answer(this.push(connection.userId, topic, event, payload));
    } else {
      answer({ status: "error", response: { reason: "unmatched topic" } });
    }
  }

  #join(
    connection: Connection,
    topic: string,
    joinRef: string | null,
    asked: Payload,
    answer: (reply: SocketReply) => void,
  ): void {
    const { joins, userId } = connection;
    const world = this.world();
    const found = this.rules.find(topic);
    this.log.add({ kind: "join", user: userId, topic, payload: asked });
    const fault = this.faults.take("refuse", topic, userId);
    const call: TopicCall = { world, userId, topic, params: found?.params ?? {} };
    const reply = this.#run(() => {
      if (fault !== null || !found) throw new PushRefusal(fault ?? "unknown_topic");
      const isInside = world === personalWorld(world) || workspacesOf(world, userId).includes(world);
      if (!found.rule.isForGuests && !(world.people.has(userId) && isInside))
        throw new PushRefusal("access_denied");
      return found.rule.join?.(call);
    });
    if (reply?.status === "ok") joins.set(topic, joinRef);
    else joins.delete(topic);
    answer(reply);
    if (reply?.status !== "ok" || !found) return;
    this.#sendMissed(connection, topic, asked);
    for (const { event, payload } of this.#afterJoin(found, call)) {
      const json = JSON.stringify(toWire(world, payload, event));
      this.#send(connection, topic, event, json);
      this.#logEvent(userId, topic, event, json);
    }
  }

  #afterJoin({ rule }: FoundRule, call: TopicCall) {
    try {
      return rule.afterJoin?.(call) ?? [];
    } catch (error) {
      console.error(error);
      return [];
    }
  }

  #sendMissed(connection: Connection, topic: string, asked: Payload): void {
    const counting = countingOf(topic);
    const { clock, missingFeatures } = this.world();
    if (!counting || missingFeatures.has("numbering")) return;
    const tracks = this.#tracks.get(topic) ?? new Map<string, Track>();
    this.#tracks.set(topic, tracks);
    const track = tracks.get(connection.userId) ?? new Track(counting);
    tracks.set(connection.userId, track);
    const last = counting === "delivery" ? asked.last_delivery_seq : asked.last_pts;
    // A personal topic starts with its snapshots; a messages topic first tells where it stands.
    if (typeof last !== "number" && counting === "pts") return;
    const missed = typeof last === "number" ? track.since(last, clock.now()) : null;
    if (!missed) this.#send(connection, topic, ...resetOf(track));
    for (const { event, json } of missed ?? []) {
      this.#send(connection, topic, event, json);
      this.#logEvent(connection.userId, topic, event, json);
    }
  }

  /** A push as this person; tests also call it without a connection. */
  push(userId: string, topic: string, event: string, payload: Payload): SocketReply {
    if (event === "msg_ack") {
      this.log.add({ kind: "ack", user: userId, topic, payload });
      const isOwn = payload.topic === topic || payload.topic === topic.replace(/^chats:/, "chat:");
      if (isOwn && Number.isInteger(payload.ack_seq)) return { status: "ok", response: {} };
      return { status: "error", response: { reason: "invalid_payload" } };
    }
    this.log.add({ kind: "push", user: userId, topic, event, payload });
    const fault = this.faults.take("push", topic, userId, event);
    if (fault === "timeout") return null;
    return this.#run(() => {
      const found = this.rules.find(topic);
      const pushes = found?.rule.pushes;
      // Clients may send any name, also one that every object has.
      const handle = pushes && Object.hasOwn(pushes, event) ? pushes[event] : undefined;
      if (fault !== null || !found || !handle) throw new PushRefusal(fault ?? "unsupported");
      if (findWrongField(this.world(), payload)) throw new PushRefusal("invalid_payload");
      return handle({ world: this.world(), userId, topic, params: found.params, payload });
    });
  }

  #run(run: () => unknown): SocketReply {
    try {
      return { status: "ok", response: run() ?? {} };
    } catch (error) {
      if (!(error instanceof PushRefusal)) console.error(error);
      const reason = error instanceof PushRefusal ? error.reason : "internal_error";
      return { status: "error", response: { reason } };
    }
  }
}

/** Tells a client that it has missed something for good, and from where it goes on. */
export function resetOf({ counting, head }: Track): [event: string, json: string] {
  return counting === "delivery"
    ? ["delivery_reset", JSON.stringify({ head_delivery_seq: head })]
    : ["pts_reset", JSON.stringify({ head_pts: head })];
}
