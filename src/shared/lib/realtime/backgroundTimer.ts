const WORKER = `
let timer;
onmessage = ({ data }) => {
  clearInterval(timer);
  if (data.start) timer = setInterval(() => postMessage("t"), data.start);
};`;

/** A timer that keeps time in a hidden page, where browsers slow down the page's own. */
export function startBackgroundTimer(intervalMs: number, tick: () => void): { stop(): void } {
  try {
    const url = URL.createObjectURL(new Blob([WORKER], { type: "text/javascript" }));
    try {
      const worker = new Worker(url);
      worker.onmessage = tick;
      worker.postMessage({ start: intervalMs });
      return { stop: () => worker.terminate() };
    } finally {
      URL.revokeObjectURL(url);
    }
  } catch {
    const timer = setInterval(tick, intervalMs);
    return { stop: () => clearInterval(timer) };
  }
}
