import { createAbortError, throwIfAborted } from "@/shared/lib/async/abort";

const SLOTS = 4;

const waiting: (() => void)[] = [];
let taken = 0;

/** All uploads of the page share a few lines, so a second file doesn't slow down everything else. */
export async function acquirePartSlot(signal: AbortSignal): Promise<() => void> {
  throwIfAborted(signal);
  if (taken < SLOTS) taken++;
  else await waitInLine(signal);
  return () => {
    const next = waiting.shift();
    // The slot goes straight to the next one in line.
    if (next) next();
    else taken--;
  };
}

function waitInLine(signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const enter = () => {
      signal.removeEventListener("abort", leave);
      resolve();
    };
    const leave = () => {
      waiting.splice(waiting.indexOf(enter), 1);
      reject(createAbortError());
    };
    signal.addEventListener("abort", leave, { once: true });
    waiting.push(enter);
  });
}
