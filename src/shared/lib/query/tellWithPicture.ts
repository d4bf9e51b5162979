import { createDrain } from "../async/createDrain";

let waiting: (() => void)[] = [];

/** To those who show it, what has changed in the cache since the last picture. */
export function tellNow(): void {
  const due = waiting;
  waiting = [];
  for (const tell of due) tell();
}

const drain = createDrain(tellNow);

/** One thing that happens often comes as several answers and events: all that belongs to one picture is drawn once. */
export function tellWithPicture(tell: () => void): void {
  waiting.push(tell);
  drain.schedule();
}
