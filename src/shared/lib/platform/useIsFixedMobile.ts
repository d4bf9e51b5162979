import { offers } from "@/shared/config/contours";
import { useIsMobileLayout } from "./useIsMobileLayout";

/** The mobile layout of contours with one workspace, where pages bring their own header. */
export function useIsFixedMobile(): boolean {
  const isMobile = useIsMobileLayout();
  return isMobile && !offers("workspaces");
}
