import type { Message } from "./records.ts";

/** The messages of one thread in the order of their sequence, which has holes where one was deleted. */
export class MessageLog {
  private list: Message[] | null;
  private byId: Map<string, Message> | null = null;
  private fill: (() => { messages: Message[]; removed: RemovedMessage[] }) | null = null;
  private gone: RemovedMessage[] = [];
  private last: number;
  /** Some messages are only for members of one stream. */
  hasScoped = false;

  /** A long history is made only when somebody reads it; its head is known before. */
  constructor(lazy?: { head: number; fill: () => { messages: Message[]; removed: RemovedMessage[] } }) {
    this.list = lazy ? null : [];
    this.fill = lazy?.fill ?? null;
    this.last = lazy?.head ?? 0;
  }

  /** The highest sequence that was ever given. */
  get head(): number {
    return this.last;
  }

  get all(): readonly Message[] {
    return this.messages();
  }

  get removed(): readonly RemovedMessage[] {
    this.messages();
    return this.gone;
  }

  get(id: string): Message | undefined {
    const messages = this.messages();
    this.byId ??= new Map(messages.map((message) => [message.id, message]));
    return this.byId.get(id);
  }

  newest(): Message | undefined {
    return this.messages().at(-1);
  }

  /** The index of the first message above this sequence. */
  indexAfter(sequence: number): number {
    return countUpTo(this.messages(), sequence);
  }

  add(message: Omit<Message, "sequence">): Message {
    const messages = this.messages();
    this.last += 1;
    const added = { ...message, sequence: this.last };
    messages.push(added);
    this.byId?.set(added.id, added);
    if (added.scopeStreamId) this.hasScoped = true;
    return added;
  }

  remove(message: Message, at: number): void {
    const messages = this.messages();
    const index = messages.indexOf(message);
    if (index < 0) return;
    messages.splice(index, 1);
    this.byId?.delete(message.id);
    this.gone.push({ id: message.id, sequence: message.sequence, at });
  }

  private messages(): Message[] {
    if (this.list) return this.list;
    const filled = this.fill?.() ?? { messages: [], removed: [] };
    this.fill = null;
    this.gone = filled.removed;
    this.list = filled.messages;
    return this.list;
  }
}

export interface RemovedMessage {
  id: string;
  sequence: number;
  at: number;
}

/** How many messages of a rising list are not above the sequence. */
export function countUpTo(messages: readonly Message[], sequence: number): number {
  let low = 0;
  let high = messages.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((messages[middle]?.sequence ?? 0) > sequence) high = middle;
    else low = middle + 1;
  }
  return low;
}
