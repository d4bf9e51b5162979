import { useIsCoarsePointer } from "./mediaQueries";
import { useIsMobileLayout } from "./useIsMobileLayout";

/**
 * Phones and tablets, however they are held: their keyboard covers what is read, and their Back closes what lies on top
 * before it leaves the page.
 */
export function useIsHandheld(): boolean {
  const isMobile = useIsMobileLayout();
  return useIsCoarsePointer() || isMobile;
}
