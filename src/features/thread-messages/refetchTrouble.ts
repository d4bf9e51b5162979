import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { ApiError } from "@/shared/lib/http/ApiError";
import type { PagesResult } from "./threadMessagePages";

const SILENT_RETRY_MS = 5000;
const NOTICE_MS = 10_000;
const MAX_REPORTS = 3;
const SNIPPET_LENGTH = 600;

let reports = 0;

interface RefetchTrouble {
  /** Whether to tell the user: a failure that one more attempt heals is none of their business. */
  isNoticeDue(): boolean;
  follow(result: PagesResult): void;
  stop(): void;
}

export function createRefetchTrouble(
  threadId: string,
  { refetch, onNotice }: { refetch: () => Promise<unknown>; onNotice: () => void },
): RefetchTrouble {
  let reportedAt = 0;
  let timers: ReturnType<typeof setTimeout>[] = [];
  let isNoticeDue = false;

  const endEpisode = () => {
    for (const timer of timers) clearTimeout(timer);
    timers = [];
    isNoticeDue = false;
  };

  return {
    isNoticeDue: () => isNoticeDue,
    follow({ error, errorUpdatedAt, isRefetchError }) {
      if (errorUpdatedAt !== reportedAt) {
        reportedAt = errorUpdatedAt;
        // A thread that is opened again still knows when it last failed, also after it has recovered.
        if (error) reportFailure(error, threadId, isRefetchError);
      }
      if (!isRefetchError) endEpisode();
      else if (timers.length === 0) {
        const tell = () => {
          isNoticeDue = true;
          onNotice();
        };
        timers = [setTimeout(refetch, SILENT_RETRY_MS), setTimeout(tell, NOTICE_MS)];
      }
    },
    stop() {
      endEpisode();
      reportedAt = 0;
    },
  };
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
