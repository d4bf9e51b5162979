import { create } from "zustand";

const usePageCovers = create(() => 0);

/** Whether a dialog or a picture lies over the whole page. */
export const useIsPageCovered = () => usePageCovers((count) => count > 0);

/** Until the returned function is called. */
export function coverPage(): () => void {
  usePageCovers.setState((count) => count + 1);
  return () => usePageCovers.setState((count) => count - 1);
}
