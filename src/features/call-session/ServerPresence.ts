import type { CallParticipant } from "@/shared/lib/call-media/callParticipant";
import { isIdentityOfUser } from "@/shared/lib/call-media/identities";

const GAP_MS = 10_000;
const MOST_ATTEMPTS = 3;
const ROSTER_LIFE_MS = 300_000;

interface PresenceOptions {
  getViewerId(): string | null;
  /** The viewer is in the call, and nobody has taken him out. */
  isIn(): boolean;
  announce(): void;
}

/** After a break of the line the service may no longer know that the viewer is in the call: then he says so again. */
export class ServerPresence {
  #roster: { people: readonly CallParticipant[]; at: number } | null = null;
  #announcedAt = Number.NEGATIVE_INFINITY;
  #attempts = 0;

  constructor(private readonly options: PresenceOptions) {}

  /** Who is in the call, as the service tells it. */
  hear(people: readonly CallParticipant[]): void {
    this.#roster = people.length > 0 ? { people, at: Date.now() } : null;
    this.check();
  }

  check(): void {
    const { isIn, announce } = this.options;
    const viewerId = this.options.getViewerId();
    const now = Date.now();
    if (!this.#roster || viewerId === null || now - this.#roster.at > ROSTER_LIFE_MS) return;
    if (this.#roster.people.some(({ id }) => isIdentityOfUser(id, viewerId))) {
      this.#announcedAt = Number.NEGATIVE_INFINITY;
      this.#attempts = 0;
      return;
    }
    if (!isIn() || now - this.#announcedAt < GAP_MS || this.#attempts >= MOST_ATTEMPTS) return;
    this.#announcedAt = now;
    this.#attempts += 1;
    announce();
  }
}
