import { useDocumentVisible } from "@/shared/lib/page-lifecycle/useDocumentVisible";
import { useIsLightboxOpen } from "@/shared/ui/lightbox/openLightboxes";

/** Whether what the page shows can be seen: it is not hidden, and no picture covers it. */
export function useIsInSight(): boolean {
  const isPageVisible = useDocumentVisible();
  const isCovered = useIsLightboxOpen();
  return isPageVisible && !isCovered;
}
