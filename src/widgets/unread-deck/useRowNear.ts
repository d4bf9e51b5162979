import { useInView } from "@/shared/lib/react/useInView";

/** Whether a row is to load its conversations: once it has been near the view for a moment, it stays loaded. */
export const useRowNear = () => useInView({ rootMargin: "200px", stayMs: 200, freezeOnceVisible: true });
