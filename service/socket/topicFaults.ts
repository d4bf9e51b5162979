/** Faults that wait for the next join, event or push of a topic. */
interface Fault {
  kind: "refuse" | "skip" | "reorder" | "push";
  topic: string;
  userId: string | null;
  event?: string;
  reason: string;
  left: number;
}

export class TopicFaults {
  #faults: Fault[] = [];

  add(fault: Fault): void {
    this.#faults.push(fault);
  }

  clear(): void {
    this.#faults = [];
  }

  /** The reason of the fault that is met here, counted as used; null when all is well. */
  take(kind: Fault["kind"], topic: string, userId: string, event?: string): string | null {
    const met = this.#faults.find(
      (fault) =>
        fault.kind === kind &&
        fault.topic === topic &&
        (fault.userId ?? userId) === userId &&
        (fault.event ?? event) === event,
    );
    if (!met) return null;
    met.left -= 1;
    if (met.left <= 0) this.#faults = this.#faults.filter((fault) => fault !== met);
    return met.reason;
  }
}
