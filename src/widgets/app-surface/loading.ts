/** How far the frame of an app is. */
export interface Loading {
  is: "loading" | "ready" | "failed";
  /** How often it was begun anew. */
  count: number;
  /** By itself; once is enough. */
  hasTriedAgain: boolean;
}

export const FIRST_LOADING: Loading = { is: "loading", count: 0, hasTriedAgain: false };

/** "change": something about the app is different, so it may open now. */
export function nextLoading(now: Loading, event: "load" | "timeout" | "reload" | "change"): Loading {
  switch (event) {
    case "load":
      return { ...now, is: "ready" };
    case "timeout":
      return now.is === "loading" ? { ...now, is: "failed" } : now;
    case "reload":
      return { is: "loading", count: now.count + 1, hasTriedAgain: false };
    case "change":
      return now.is === "failed" && !now.hasTriedAgain
        ? { is: "loading", count: now.count + 1, hasTriedAgain: true }
        : now;
  }
}
