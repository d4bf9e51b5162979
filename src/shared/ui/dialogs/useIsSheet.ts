import { useState } from "react";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";

/**
 * For a dialog that comes up from below on phones. It keeps the shape that it was opened in: the other one would begin
 * anew, without what was typed.
 */
export function useIsSheet(isOpen: boolean): boolean {
  const isMobile = useIsMobileLayout();
  const [shape, setShape] = useState({ isOpen, isSheet: isMobile });
  if (isOpen !== shape.isOpen) setShape({ isOpen, isSheet: isOpen ? isMobile : shape.isSheet });
  return shape.isSheet;
}
