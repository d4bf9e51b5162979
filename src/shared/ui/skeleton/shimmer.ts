/** As long as `--skeleton-duration` in the stylesheet. */
const PERIOD_MS = 2400;

const bones = new Set<HTMLElement>();
const unplaced = new Set<HTMLElement>();
let isFlushPlanned = false;
let isWatchingWindow = false;

/** A bone's ref: tells its style where it stands in the window, so that one light passes over all of them. */
export function joinShimmer(bone: HTMLElement | null) {
  if (!bone) return;
  bones.add(bone);
  place([bone]);
  if (!isWatchingWindow) {
    isWatchingWindow = true;
    addEventListener("resize", () => place(bones), { passive: true });
  }
  return () => {
    bones.delete(bone);
    unplaced.delete(bone);
  };
}

function place(moved: Iterable<HTMLElement>) {
  for (const bone of moved) unplaced.add(bone);
  if (isFlushPlanned) return;
  isFlushPlanned = true;
  // After everything of this render stands, before it is painted.
  queueMicrotask(flush);
}

function flush() {
  isFlushPlanned = false;
  const attached = [...unplaced].filter((bone) => bone.isConnected);
  unplaced.clear();
  // All reads before all writes: one layout pass, however many bones there are.
  const boxes = attached.map((bone) => bone.getBoundingClientRect());
  const phase = `-${Math.round(performance.now() % PERIOD_MS)}ms`;
  attached.forEach(({ style }, index) => {
    const { left = 0, top = 0 } = boxes[index] ?? {};
    style.setProperty("--sk-x", `${Math.round(left)}px`);
    style.setProperty("--sk-y", `${Math.round(top)}px`);
    style.setProperty("--sk-phase", phase);
  });
}
