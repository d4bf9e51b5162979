import { create } from "zustand";

const useSlide = create<{ running: ViewTransition | null }>(() => ({ running: null }));

export const useIsViewSliding = () => useSlide(({ running }) => running !== null);

/** Lets one view give way to the next. `draw` is called a frame or two later, and must have drawn it when it returns. */
export function slideViews(draw: () => void): void {
  const transition = document.startViewTransition(draw);
  useSlide.setState({ running: transition });
  // The next one has cut it short, which is no failure.
  transition.ready.catch(() => {});
  void transition.finished.finally(() => {
    if (useSlide.getState().running === transition) useSlide.setState({ running: null });
  });
}
