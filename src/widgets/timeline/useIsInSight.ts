import { useDocumentVisible } from "@/shared/lib/page-lifecycle/useDocumentVisible";
import { useIsPageCovered } from "@/shared/ui/pageCovers";

/** Whether what the page shows can be seen: it is neither hidden nor covered. */
export function useIsInSight(): boolean {
  const isPageVisible = useDocumentVisible();
  const isCovered = useIsPageCovered();
  return isPageVisible && !isCovered;
}
