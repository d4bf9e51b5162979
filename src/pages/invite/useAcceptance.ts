import { useEffect, useEffectEvent, useState } from "react";
import { isAbortError } from "@/shared/lib/async/abort";
import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { handleAuthExpired } from "@/shared/lib/session/authExpired";
import { isAuthExpiredError } from "@/shared/lib/session/errors";

/**
 * Accepts the invitation of the page, once; leaving the page gives it up. `accept` leads on by itself, and what it
 * throws is the failure. Without a `key` there is nothing to accept yet.
 */
export function useAcceptance(
  key: string | null,
  accept: (signal: AbortSignal) => Promise<void>,
): { failure: { error: unknown } | null; retry: () => void } {
  const [attempt, setAttempt] = useState(0);
  const [failure, setFailure] = useState<{ error: unknown } | null>(null);

  const run = useEffectEvent(async (signal: AbortSignal) => {
    setFailure(null);
    try {
      await accept(signal);
    } catch (error) {
      if (signal.aborted || isAbortError(error)) return;
      if (isAuthExpiredError(error)) return void handleAuthExpired("invite");
      setFailure({ error });
      if (isAccessLostError(error)) return;
      telemetry.withScope((scope) => {
        scope.setTag("action", "invite-accept");
        telemetry.captureException(error);
      });
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again for another key and for each attempt
  useEffect(() => {
    if (key === null) return;
    const leaving = new AbortController();
    void run(leaving.signal);
    return () => leaving.abort();
  }, [key, attempt]);

  return { failure, retry: () => setAttempt((count) => count + 1) };
}
