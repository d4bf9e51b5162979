import { drawnAfterStart } from "@/shared/lib/react/afterStart";

/** What plays in the conversation around it, wherever one has scrolled to. */
export const MediaPlayerBar = drawnAfterStart(() => import("./PlayerBar"));
