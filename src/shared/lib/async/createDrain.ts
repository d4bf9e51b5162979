const BACKSTOP_MS = 100;
const FRAME_MS = 16;

export interface Drain {
  /** Runs once, however often it is asked for. */
  schedule(): void;
  cancel(): void;
}

/** Runs with the next picture. Hidden pages get no pictures, and busy ones get them late. */
export function createDrain(run: () => void): Drain {
  let frame: number | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const cancel = () => {
    if (frame !== undefined) cancelAnimationFrame(frame);
    clearTimeout(timer);
    frame = undefined;
    timer = undefined;
  };
  const drain = () => {
    cancel();
    run();
  };
  return {
    cancel,
    schedule() {
      if (typeof requestAnimationFrame !== "function") {
        timer ??= setTimeout(drain, FRAME_MS);
      } else if (document.hidden) {
        // A picture that was asked for before the page was hidden won't come.
        if (frame !== undefined) cancel();
        timer ??= setTimeout(drain);
      } else {
        frame ??= requestAnimationFrame(drain);
        timer ??= setTimeout(drain, BACKSTOP_MS);
      }
    },
  };
}
