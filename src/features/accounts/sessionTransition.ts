import { create } from "zustand";

const useTransition = create(() => ({ isRunning: false }));

/** While it is true the app root shows nothing of the account that is being left. */
export const useSessionTransition = (): boolean => useTransition((state) => state.isRunning);

export const setSessionTransition = (isRunning: boolean): void => useTransition.setState({ isRunning });

/** Ends once the browser has painted what was rendered last. */
export function nextFrame(): Promise<void> {
  return new Promise((resolve) => {
    const wait = () => setTimeout(resolve, 0);
    // A hidden page gets no frames.
    if (typeof requestAnimationFrame === "function" && !document.hidden) requestAnimationFrame(wait);
    else wait();
  });
}
