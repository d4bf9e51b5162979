import type { World } from "../data/world.ts";
import { idOf, matches } from "./patterns.ts";

type LogKind = "request" | "join" | "push" | "ack" | "event" | "close";

export interface LogEntry {
  n: number;
  at: number;
  kind: LogKind;
  user: string;
  method?: string;
  path?: string;
  status?: number;
  body?: unknown;
  topic?: string;
  event?: string;
  payload?: unknown;
}

export interface LogFilter {
  kind?: string;
  user?: string;
  path?: string;
  topic?: string;
  event?: string;
  since?: number;
}

const KEPT = 5000;

/** What has passed between the clients and the service, so that tests can ask and wait for it. */
export class Log {
  #entries: LogEntry[] = [];
  #count = 0;
  readonly #watchers = new Set<(entry: LogEntry) => void>();

  constructor(private readonly world: () => World) {}

  /** Keeps the object itself, so that a payload may be a getter that reads it only when asked. */
  add(entry: Omit<LogEntry, "n" | "at">): void {
    this.#count += 1;
    const numbered: LogEntry = Object.assign(entry, { n: this.#count, at: this.world().clock.now() });
    this.#entries.push(numbered);
    if (this.#entries.length >= 2 * KEPT) this.#entries = this.#entries.slice(-KEPT);
    for (const watch of [...this.#watchers]) watch(numbered);
  }

  clear(): void {
    this.#entries = [];
  }

  find(filter: LogFilter): LogEntry[] {
    return this.#entries.slice(-KEPT).filter((entry) => this.#fits(entry, filter));
  }

  /** The first entry after `since` that fits, or null when none comes in time. */
  wait(filter: LogFilter, timeoutMs: number): Promise<LogEntry | null> {
    const known = this.find(filter)[0];
    if (known) return Promise.resolve(known);
    return new Promise((resolve) => {
      const finish = (entry: LogEntry | null) => {
        clearTimeout(timer);
        this.#watchers.delete(watch);
        resolve(entry);
      };
      const watch = (entry: LogEntry) => {
        if (this.#fits(entry, filter)) finish(entry);
      };
      const timer = setTimeout(() => finish(null), timeoutMs);
      this.#watchers.add(watch);
    });
  }

  #fits(entry: LogEntry, { kind, user, path, topic, event, since = 0 }: LogFilter): boolean {
    const world = this.world();
    return (
      entry.n > since &&
      (!kind || entry.kind === kind) &&
      (!user || entry.user === idOf(world, user)) &&
      (!event || entry.event === event) &&
      (!path || (entry.path !== undefined && matches(world, path, entry.path))) &&
      (!topic || (entry.topic !== undefined && matches(world, topic, entry.topic, ":")))
    );
  }
}
