import { useEffect, useEffectEvent, useRef, useState } from "react";
import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { ApiError } from "@/shared/lib/http/ApiError";

const SILENT_RETRY_MS = 5000;
const NOTICE_MS = 10_000;
const MAX_REPORTS = 3;
const SNIPPET_LENGTH = 600;

let reports = 0;

interface Trouble {
  threadId: string | undefined;
  error: unknown;
  errorUpdatedAt: number;
  /** The messages on screen could not be brought up to date. */
  isRefetchError: boolean;
  refetch: () => Promise<unknown>;
}

/** Whether to tell the user: a failure that one more attempt heals is none of his business. */
export function useRefetchTrouble({
  threadId,
  error,
  errorUpdatedAt,
  isRefetchError,
  refetch,
}: Trouble): boolean {
  const [isNoticeDue, setNoticeDue] = useState(false);
  const episode = useRef<{ startedAt: number; isRetried: boolean }>(null);
  const retry = useEffectEvent(() => void refetch().catch(() => {}));
  const report = useEffectEvent(() => {
    // A thread that is opened again still knows when it last failed, also after it has recovered.
    if (error) reportFailure(error, threadId, isRefetchError);
  });

  useEffect(() => {
    if (errorUpdatedAt > 0) report();
  }, [errorUpdatedAt]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another thread has its own troubles
  useEffect(() => {
    if (!isRefetchError) return;
    return () => {
      episode.current = null;
      setNoticeDue(false);
    };
  }, [isRefetchError, threadId]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: every new failure sets the timers anew
  useEffect(() => {
    if (!isRefetchError) return;
    episode.current ??= { startedAt: Date.now(), isRetried: false };
    const current = episode.current;
    const until = (ms: number) => Math.max(0, current.startedAt + ms - Date.now());
    const retryTimer = setTimeout(() => {
      if (current.isRetried) return;
      current.isRetried = true;
      retry();
    }, until(SILENT_RETRY_MS));
    const noticeTimer = setTimeout(() => setNoticeDue(true), until(NOTICE_MS));
    return () => {
      clearTimeout(retryTimer);
      clearTimeout(noticeTimer);
    };
  }, [isRefetchError, errorUpdatedAt, threadId]);

  return isRefetchError && isNoticeDue;
}

function reportFailure(error: unknown, threadId: string | undefined, hasData: boolean): void {
  const api = error instanceof ApiError ? error : null;
  const { name = null, message = null } = error instanceof Error ? error : {};
  const details = {
    threadId,
    status: api?.status ?? null,
    errorCode: api?.errorCode ?? null,
    serverMessage: api?.serverMessage ?? null,
    url: api?.url ?? null,
    name,
    message,
    bodySnippet: api && snippetOf(api.body),
    online: navigator.onLine,
  };
  telemetry.addBreadcrumb({
    category: "thread.messages",
    message: hasData
      ? "страница сообщений: фоновый рефетч отказал (плашка «Не удалось обновить»)"
      : "страница сообщений: первая загрузка отказала",
    level: "warning",
    data: details,
  });
  if (reports >= MAX_REPORTS) return;
  reports++;
  telemetry.withScope((scope) => {
    scope.setLevel("warning");
    scope.setFingerprint([
      "thread.messages.refetch_failed",
      String(details.status ?? "n/a"),
      details.errorCode ?? name ?? "n/a",
    ]);
    scope.setExtras(details);
    telemetry.captureMessage("thread.messages: рефетч страницы сообщений отказал");
  });
}

function snippetOf(body: unknown): string | null {
  if (body === undefined || body === null) return null;
  try {
    return (typeof body === "string" ? body : JSON.stringify(body)).slice(0, SNIPPET_LENGTH);
  } catch {
    return "[unserializable]";
  }
}
