import type { MessagesPlace } from "@/entities/messages/threadAdapter";

const PROBE_LIMIT_MS = 5000;

/** Something on the way may refuse one request, and let all else through. */
export const reachesService = ({ adapter, scope }: MessagesPlace): Promise<boolean> =>
  adapter.fetchPage(scope, { limit: 1 }, { signal: AbortSignal.timeout(PROBE_LIMIT_MS) }).then(
    () => true,
    () => false,
  );
