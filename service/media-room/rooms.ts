import { randomBytes } from "node:crypto";
import type { IncomingMessage, ServerResponse } from "node:http";
import type { Duplex } from "node:stream";
import { splitUrl } from "../server/url.ts";
import type { Connections } from "./Connections.ts";

/** Somebody in a room, as the browsers in it are told. */
export interface RoomPerson {
  /** "user:{id}" for people, "guest:{id}" for guests. */
  identity: string;
  name: string;
  /** "standard" when absent. */
  kind?: "standard" | "phone" | "agent" | "recorder";
  attributes?: Record<string, string>;
}

/** Somebody came, or went for good: a person whose line was cut is waited for first. */
export interface RoomChange {
  room: string;
  identity: string;
  is: "in" | "gone";
}

export interface Pass {
  room: string;
  person: RoomPerson;
}

/** The rooms in which browsers hear and see each other. */
export class MediaRooms {
  /** Where browsers connect ("ws://127.0.0.1:3000"); known once the service listens. */
  url = "";
  readonly #passes = new Map<string, Pass>();
  /** People of the demo world have no browser, and stay until they are removed. */
  readonly #seated = new Map<string, Map<string, RoomPerson>>();
  readonly #listeners = new Set<(change: RoomChange) => void>();
  #connections: Connections | null = null;
  #loading: Promise<Connections> | null = null;

  /** Whether a request or a new socket is for the rooms. */
  static isMeant = ({ url }: IncomingMessage): boolean => /^\/rtc(\/|$)/.test(splitUrl(url).path);

  async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    (await this.#load()).answer(request, response);
  }

  async upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): Promise<void> {
    socket.on("error", () => socket.destroy());
    (await this.#load()).upgrade(request, socket, head);
  }

  /** A token with which a browser enters the room as this person, until he is removed or the room ends. */
  admit(room: string, person: RoomPerson): string {
    const token = randomBytes(24).toString("base64url");
    this.#passes.set(token, { room, person });
    this.#connections?.awaitBack(room, person.identity);
    return token;
  }

  /** Puts somebody without a browser into the room; once more, with what has changed about him. */
  seat(room: string, person: RoomPerson): void {
    const seated = this.#seated.get(room) ?? new Map<string, RoomPerson>();
    this.#seated.set(room, seated);
    const isNew = !seated.has(person.identity);
    seated.set(person.identity, person);
    this.#connections?.tellSeated(room, person, true);
    if (isNew) this.#tell({ room, identity: person.identity, is: "in" });
  }

  people(room: string): RoomPerson[] {
    return [...this.#seatedIn(room), ...(this.#connections?.people(room) ?? [])];
  }

  /** Turns the person's microphone off. He can turn it on again. */
  mute(room: string, identity: string): void {
    this.#connections?.mute(room, identity);
  }

  /** Listeners hear of it like of any other going. */
  remove(room: string, identity: string): void {
    for (const [token, pass] of this.#passes) {
      if (pass.room === room && pass.person.identity === identity) this.#passes.delete(token);
    }
    this.#connections?.remove(room, identity);
    const person = this.#seated.get(room)?.get(identity);
    if (!person) return;
    this.#seated.get(room)?.delete(identity);
    this.#connections?.tellSeated(room, person, false);
    this.#tell({ room, identity, is: "gone" });
  }

  /** Everybody is sent away, and no earlier token opens the room again. */
  end(room: string): void {
    for (const [token, pass] of this.#passes) if (pass.room === room) this.#passes.delete(token);
    this.#connections?.end(room);
    for (const { identity } of this.#seatedIn(room)) this.remove(room, identity);
    this.#seated.delete(room);
  }

  onChange(listener: (change: RoomChange) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /** Ends all rooms unheard: nobody listens any more. */
  close(): void {
    this.#listeners.clear();
    this.#passes.clear();
    this.#seated.clear();
    this.#connections?.close();
  }

  #seatedIn(room: string): RoomPerson[] {
    return [...(this.#seated.get(room)?.values() ?? [])];
  }

  /** What carries the media takes a while to load, and most who start a service never call anybody. */
  #load(): Promise<Connections> {
    this.#loading ??= import("./Connections.ts").then(({ Connections }) => {
      this.#connections = new Connections({
        readPass: (token) => this.#passes.get(token),
        seated: (room) => this.#seatedIn(room),
        onIn: (room, identity) => this.#tell({ room, identity, is: "in" }),
        onGone: (room, identity) => this.#tell({ room, identity, is: "gone" }),
      });
      return this.#connections;
    });
    return this.#loading;
  }

  #tell(change: RoomChange): void {
    for (const listener of this.#listeners) listener(change);
  }
}
