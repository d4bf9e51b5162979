import { create } from "zustand";

const useOpenLightboxes = create(() => 0);

/** Whether one covers the page. */
export const useIsLightboxOpen = () => useOpenLightboxes((count) => count > 0);

/** Until the returned function is called. */
export function countOpenLightbox(): () => void {
  useOpenLightboxes.setState((count) => count + 1);
  return () => useOpenLightboxes.setState((count) => count - 1);
}
