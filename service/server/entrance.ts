import type { Socket } from "node:net";

/** How a new socket connection is turned away: taken and closed at once, refused, or never answered. */
export type Refused = "close" | "403" | "silence";

/** Who gets in at all. It knows every TCP connection, so that a restart can tear them. */
export class Entrance {
  readonly #sockets = new Set<Socket>();
  // A test's own line to the controls outlives the restart that it asks for.
  readonly #spared = new WeakSet<Socket>();
  #closedUntil = 0;
  #refusal: { how: Refused; left: number; until: number } | null = null;

  watch(socket: Socket): void {
    this.#sockets.add(socket);
    socket.on("close", () => this.#sockets.delete(socket));
  }

  spare(socket: Socket): void {
    this.#spared.add(socket);
  }

  isClosed(): boolean {
    return Date.now() < this.#closedUntil;
  }

  closeFor(ms: number): void {
    this.#closedUntil = Date.now() + ms;
    for (const socket of this.#sockets) if (!this.#spared.has(socket)) socket.destroy();
  }

  /** Everything is let in again. */
  open(): void {
    this.#closedUntil = 0;
    this.#refusal = null;
  }

  destroyAll(): void {
    for (const socket of this.#sockets) socket.destroy();
  }

  refuseSockets(how: Refused, times: number, forMs: number): void {
    this.#refusal = { how, left: times, until: Date.now() + forMs };
  }

  takeRefusal(): Refused | null {
    const refusal = this.#refusal;
    if (!refusal || refusal.left <= 0 || refusal.until <= Date.now()) return null;
    refusal.left -= 1;
    return refusal.how;
  }
}
