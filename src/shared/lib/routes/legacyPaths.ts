import { routeSegments } from "./parsers";

/** Where an older address below "/streams" lives today; null when it leads nowhere. */
export function legacyStreamPathRedirect(path: string): string | null {
  const [first, stream, third, thread, ...rest] = routeSegments(path);
  if (first !== "streams" || !stream || rest.length > 0) return null;
  if (third === undefined) return `/teams/${stream}`;
  if (thread === undefined) return third === "settings" ? `/teams/${stream}/settings` : null;
  return third === "threads" ? `/teams/${stream}/chats/${thread}` : null;
}
