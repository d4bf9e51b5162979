import { create } from "zustand";

const useTransition = create(() => ({ isRunning: false, isEnding: false }));

/** While it is true the app root shows nothing of the account that is being left. */
export const useSessionTransition = (): boolean => useTransition((state) => state.isRunning);

export const setSessionTransition = (isRunning: boolean): void => useTransition.setState({ isRunning });

/** From the start of a sign-out until the sign-in page shows: a page would only ask with tokens that are void. */
export const useIsSessionEnding = (): boolean => useTransition((state) => state.isEnding);

export const setSessionEnding = (isEnding: boolean): void => useTransition.setState({ isEnding });

/** Ends once the browser has painted what was rendered last. */
export function nextFrame(): Promise<void> {
  return new Promise((resolve) => {
    const wait = () => setTimeout(resolve, 0);
    // A hidden page gets no frames.
    if (typeof requestAnimationFrame === "function" && !document.hidden) requestAnimationFrame(wait);
    else wait();
  });
}
