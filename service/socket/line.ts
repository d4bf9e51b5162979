import type { WebSocket } from "ws";

export type StallEnd = "deliver" | "lose";

const SILENCE_MS = 90_000;

/** The wire of one connection. It can be stalled: it stays open, but nothing passes either way. */
export class Line {
  #waiting: (() => void)[] | null = null;
  #stall: NodeJS.Timeout | undefined;
  readonly #silence: NodeJS.Timeout;

  constructor(
    private readonly socket: WebSocket,
    onFrame: (text: string) => void,
    onClose: (code: number, reason: string) => void,
  ) {
    socket.on("message", (data) => this.#pass(() => onFrame(data.toString())));
    socket.on("close", (code, reason) => {
      clearTimeout(this.#silence);
      onClose(code, reason.toString());
    });
    this.#silence = setTimeout(() => this.close(1000, "no heartbeat"), SILENCE_MS);
  }

  send(text: string): void {
    this.#pass(() => {
      if (this.socket.readyState === this.socket.OPEN) this.socket.send(text);
    });
  }

  /** A heartbeat has come. */
  keepAlive(): void {
    this.#silence.refresh();
  }

  close(code: number, reason: string): void {
    this.socket.close(code, reason);
  }

  /** Breaks without a close frame. */
  tear(): void {
    this.socket.terminate();
  }

  /** A second one takes the first one's place: what waits goes on waiting. */
  stall(ms: number, end: StallEnd): void {
    this.#waiting ??= [];
    const waiting = this.#waiting;
    clearTimeout(this.#stall);
    this.#stall = setTimeout(() => {
      // Still stalled meanwhile: the answers to what came in must not overtake what waits to go out.
      if (end === "deliver" && this.socket.readyState === this.socket.OPEN)
        for (const pass of waiting) pass();
      this.#waiting = null;
    }, ms);
  }

  #pass(run: () => void): void {
    if (this.#waiting) this.#waiting.push(run);
    else run();
  }
}
