/**
 * Animates the stack directly through the Web Animations API, in two phases: a lift of 160 ms,
 * then a swap of 420 ms. Offsets are shares of the whole 580 ms, so during(0.4) is 328 / 580,
 * about 0.57.
 */
const LIFT_MS = 160;
const SWAP_MS = 420;
const TOTAL_MS = LIFT_MS + SWAP_MS;

/** When the swap of the two upper cards has come this far. */
const during = (swap: number) => (LIFT_MS + swap * SWAP_MS) / TOTAL_MS;

/** The upper card goes under the others and the next one rises. Resolves with what puts the cards back. */
export async function playFlip(stack: HTMLElement): Promise<() => void> {
  // Each layer ends with the look of the place it moves to: the last ground goes from 0.4 to 0.7,
  // the next from 0.7 to 1. The top falls to z-index 0, below the others at 1 and 2.
  const parts: [part: string, keyframes: Keyframe[]][] = [
    [
      "top",
      [
        { zIndex: 3 },
        { offset: during(0), translate: "0 -6px", rotate: "0deg", scale: 1.015, zIndex: 3 },
        { offset: during(0.4), zIndex: 0 },
        { offset: during(0.5), scale: 0.96 },
        { translate: "0 6px", rotate: "0deg", scale: 1, zIndex: 0 },
      ],
    ],
    ["top-ground", [{ offset: during(0), opacity: 1 }, { opacity: 0.4 }]],
    ["top-face", [{ offset: during(0), opacity: 1 }, { offset: during(0.74), opacity: 0 }, { opacity: 0 }]],
    ["next", [{ offset: during(0), translate: "0 6px" }, { translate: "0 0" }]],
    ["next-ground", [{ offset: during(0), opacity: 0.7 }, { opacity: 1 }]],
    [
      "next-face",
      [
        { opacity: 0 },
        { offset: during(0.3), opacity: 0 },
        { offset: during(0.75), opacity: 1 },
        { opacity: 1 },
      ],
    ],
    ["last", [{ offset: during(0), translate: "0 11px" }, { translate: "0 3px" }]],
    ["last-ground", [{ offset: during(0), opacity: 0.4 }, { opacity: 0.7 }]],
  ];
  // The last frames hold until the caller has rendered the new faces and cancels; otherwise the
  // old card would flash up.
  const options: KeyframeAnimationOptions = { duration: TOTAL_MS, easing: "ease-out", fill: "forwards" };
  // A layer that isn't in the page is skipped.
  const animations = parts.flatMap(
    ([part, keyframes]) => stack.querySelector(`[data-part="${part}"]`)?.animate(keyframes, options) ?? [],
  );
  // A cancelled animation rejects its promise; settling lets the turn end all the same.
  await Promise.allSettled(animations.map(({ finished }) => finished));
  return () => {
    for (const animation of animations) animation.cancel();
  };
}

/** There is nothing to turn to. */
export function shakeCard(stack: HTMLElement | null): void {
  const keyframes = [0, 4.6, -3.2, 1.8, -0.8, 0].map((x) => ({ translate: `${x}px 0` }));
  stack?.querySelector('[data-part="top"]')?.animate(keyframes, { duration: 420, easing: "linear" });
}
