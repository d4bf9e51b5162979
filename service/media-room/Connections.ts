/*
 * Lets browsers into media rooms over WebSockets and tells the desk when a person comes in or has
 * gone. A request is read and judged first, then its socket becomes a `Participant` in a `Room`,
 * which is opened on demand and forgotten when its last participant leaves. Presence is counted by
 * identity and not by socket: a second connection or a quick return causes no new arrival. The
 * timers in `#leaving` hold back the news of a departure for that purpose.
 */
import type { IncomingMessage, ServerResponse } from "node:http";
import type { Duplex } from "node:stream";
import { gunzipSync } from "node:zlib";
import {
  DisconnectReason,
  JoinRequest,
  ParticipantInfo_State,
  SignalRequest,
  WrappedJoinRequest,
  WrappedJoinRequest_Compression,
} from "@livekit/protocol";
import { type WebSocket, WebSocketServer } from "ws";
import { splitUrl } from "../server/url.ts";
import { Participant } from "./Participant.ts";
import { seatedInfo } from "./personInfo.ts";
import { Room } from "./Room.ts";
import type { Pass, RoomPerson } from "./rooms.ts";

/** A cut line comes back within this time, or its owner has gone. */
const LOST_MS = 15_000;
/** A client that starts its connection anew says goodbye first. */
const LEFT_MS = 2_000;

/**
 * What the connections need from their owner. `onIn` and `onGone` speak of persons, however many
 * sockets each has.
 */
interface Desk {
  readPass(token: string): Pass | undefined;
  seated(room: string): RoomPerson[];
  onIn(room: string, identity: string): void;
  onGone(room: string, identity: string): void;
}

/**
 * The status tells the cases apart: a pass and a join request exist with 200 alone.
 */
type Entry = { status: 400 | 401 } | { status: 200; pass: Pass; join: JoinRequest };

/** All browsers that are connected to the rooms of a service. */
export class Connections {
  readonly #rooms = new Map<string, Room>();
  /**
   * It listens on no port of its own; the HTTP server's upgrade requests must be handed to
   * `upgrade`.
   */
  readonly #sockets = new WebSocketServer({ noServer: true });
  /** Those who have left and may be back at once. */
  readonly #leaving = new Map<string, NodeJS.Timeout>();

  constructor(readonly desk: Desk) {}

  /** The client asks here why its socket was refused. */
  answer(request: IncomingMessage, response: ServerResponse): void {
    // The same reading as in `upgrade`, so the status is the one with which the socket was turned
    // away.
    const { status } = this.#read(request);
    response.writeHead(status, { "access-control-allow-origin": "*" }).end(String(status));
  }

  /**
   * A refusal is written to the raw socket as plain HTTP, because there is no response object for
   * an upgrade.
   */
  upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    const entry = this.#read(request);
    if (entry.status === 200)
      this.#sockets.handleUpgrade(request, socket, head, (client) => this.#enter(client, entry));
    else socket.end(`HTTP/1.1 ${entry.status} Refused\r\ncontent-length: 0\r\nconnection: close\r\n\r\n`);
  }

  people(room: string): RoomPerson[] {
    return [...(this.#rooms.get(room)?.participants ?? [])].map(({ person }) => person);
  }

  tellSeated(room: string, person: RoomPerson, isIn: boolean): void {
    const state = isIn ? ParticipantInfo_State.ACTIVE : ParticipantInfo_State.DISCONNECTED;
    this.#rooms.get(room)?.tellOthers(seatedInfo(person, state));
  }

  /** Whoever has just left comes back: he isn't gone before he has had the time for it. */
  awaitBack(room: string, identity: string): void {
    // Restarts the running timer with 15 seconds from now in place of the 2. With no timer running
    // there is nothing to prolong.
    if (this.#leaving.has(keyOf(room, identity))) this.#tellGoneIn(LOST_MS, room, identity);
  }

  mute(room: string, identity: string): void {
    for (const participant of this.#find(room, identity)) participant.muteMicrophone();
  }

  remove(room: string, identity: string): void {
    for (const participant of this.#find(room, identity))
      participant.room.remove(participant, DisconnectReason.PARTICIPANT_REMOVED);
  }

  end(room: string, reason = DisconnectReason.ROOM_DELETED): void {
    const open = this.#rooms.get(room);
    for (const participant of open?.participants ?? []) open?.remove(participant, reason);
  }

  close(): void {
    // The rooms first: this reason starts no timer in the callback of `#open`, so what is cleared
    // afterwards are the timers that were left from before.
    for (const room of this.#rooms.keys()) this.end(room, DisconnectReason.SERVER_SHUTDOWN);
    for (const timer of this.#leaving.values()) clearTimeout(timer);
    this.#leaving.clear();
  }

  /**
   * Gives an array of its own, so callers can remove participants while they go through it.
   */
  #find(room: string, identity: string): Participant[] {
    const participants = [...(this.#rooms.get(room)?.participants ?? [])];
    return participants.filter(({ person }) => person.identity === identity);
  }

  #read({ url }: IncomingMessage): Entry {
    const { path, query } = splitUrl(url);
    // At 404 the client would try an older address, for ever.
    if (!/^\/rtc\/v1(\/validate)?$/.test(path)) return { status: 400 };
    // The pass is judged before the join request: with both of them bad the answer is 401.
    const pass = this.desk.readPass(query.get("access_token") ?? "");
    if (!pass) return { status: 401 };
    const join = readJoin(query.get("join_request") ?? "");
    return join ? { status: 200, pass, join } : { status: 400 };
  }

  #enter(socket: WebSocket, { join, pass }: Entry & { status: 200 }): void {
    const { identity } = pass.person;
    const room = this.#rooms.get(pass.room) ?? this.#open(pass.room);
    const wantsAll = join.connectionSettings?.autoSubscribe ?? true;
    // A copy of the person, because `updateMetadata` later writes a new name and attributes into
    // it.
    const participant = new Participant(room, { ...pass.person }, socket, wantsAll);
    // One after the other, as they came.
    let last = Promise.resolve();
    // A queue of promises. Membership is tested when a step's turn comes, so what was queued
    // before a removal is dropped. The `catch` stands at the end of each link, so one failed
    // message doesn't stop those behind it.
    const next = (run: () => Promise<void>) => {
      last = last
        .then(() => (room.participants.has(participant) ? run() : undefined))
        .catch((error) => console.error("A media connection failed", error));
    };
    socket.on("error", () => socket.terminate());
    // Decoded inside the queue, where a broken message is caught and logged.
    socket.on("message", (data: Buffer) => next(() => participant.handle(SignalRequest.fromBinary(data))));
    socket.on("close", () => {
      // The participant stays in the room for a while after its socket has closed. `unref` keeps
      // the timer from holding the process open.
      setTimeout(() => room.remove(participant, DisconnectReason.SIGNAL_CLOSE), LOST_MS).unref();
    });

    const key = keyOf(pass.room, identity);
    // Must be read before the timer is deleted and the participant added: afterwards the first
    // test would fail and the second would find the newcomer himself.
    const isBack = this.#leaving.has(key) || this.#find(pass.room, identity).length > 0;
    clearTimeout(this.#leaving.get(key));
    this.#leaving.delete(key);
    room.add(participant);
    const offer = join.publisherOffer;
    if (offer) next(() => participant.answer(offer));
    if (!isBack) this.desk.onIn(pass.room, identity);
  }

  #open(name: string): Room {
    const room = new Room(
      name,
      () => this.desk.seated(name),
      ({ person: { identity } }, reason) => {
        // Runs when a participant has been removed. Another connection of the same identity means
        // that nobody has gone. A goodbye from the client gets two seconds of grace; for other
        // reasons the desk hears at once.
        if (room.participants.size === 0) this.#rooms.delete(name);
        if (this.#find(name, identity).length > 0) return;
        if (reason === DisconnectReason.CLIENT_INITIATED) this.#tellGoneIn(LEFT_MS, name, identity);
        else this.desk.onGone(name, identity);
      },
    );
    this.#rooms.set(name, room);
    return room;
  }

  /** Unless the person comes back before. */
  #tellGoneIn(ms: number, room: string, identity: string): void {
    const key = keyOf(room, identity);
    // One timer for each person and room: a later call replaces the earlier, and `onGone` isn't
    // told twice.
    clearTimeout(this.#leaving.get(key));
    const tell = () => {
      this.#leaving.delete(key);
      this.desk.onGone(room, identity);
    };
    this.#leaving.set(key, setTimeout(tell, ms).unref());
  }
}

const keyOf = (room: string, identity: string) => `${room} ${identity}`;

/** The client packs what it wants, and its first offer, into the address of the socket. */
function readJoin(packed: string): JoinRequest | null {
  // Bytes that can't be unpacked or decoded end as null, which `#read` turns into 400.
  try {
    const { compression, joinRequest } = WrappedJoinRequest.fromBinary(Buffer.from(packed, "base64url"));
    const isZipped = compression === WrappedJoinRequest_Compression.GZIP;
    return JoinRequest.fromBinary(isZipped ? gunzipSync(joinRequest) : joinRequest);
  } catch {
    return null;
  }
}
