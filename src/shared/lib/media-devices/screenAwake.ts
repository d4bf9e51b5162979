let holders = 0;
let lock: WakeLockSentinel | null = null;
let isRequesting = false;

/** Keeps the screen on until every holder has let go. */
export function acquireScreenAwake(): () => void {
  if (++holders === 1) document.addEventListener("visibilitychange", takeLock);
  void takeLock();
  let isHeld = true;
  return () => {
    if (!isHeld) return;
    isHeld = false;
    if (--holders > 0) return;
    document.removeEventListener("visibilitychange", takeLock);
    const held = lock;
    lock = null;
    release(held);
  };
}

/** Browsers drop the lock while the page is hidden, so it is taken again when the page is back. */
async function takeLock(): Promise<void> {
  const wakeLock: WakeLock | undefined = navigator.wakeLock;
  if (holders === 0 || lock || isRequesting || document.visibilityState !== "visible" || !wakeLock) return;
  isRequesting = true;
  try {
    const granted = await wakeLock.request("screen");
    if (holders === 0) {
      release(granted);
      return;
    }
    lock = granted;
    granted.addEventListener("release", () => {
      if (lock === granted) lock = null;
    });
  } catch {
    // The screen then turns off as usual.
  } finally {
    isRequesting = false;
  }
}

function release(held: WakeLockSentinel | null): void {
  held?.release().catch(() => {});
}
