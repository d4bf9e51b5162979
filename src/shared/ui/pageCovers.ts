import { create } from "zustand";

const usePageCovers = create(() => 0);

/** Whether a dialog, a picture or a list lies over what is read on the page. */
export const useIsPageCovered = () => usePageCovers((count) => count > 0);

/** Until the returned function is called. */
export function coverPage(): () => void {
  usePageCovers.setState((count) => count + 1);
  return () => usePageCovers.setState((count) => count - 1);
}
