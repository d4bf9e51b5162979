import { requestAssistGrants, revokeAssistGrants } from "@/entities/apps/api";
import type { AssistThread } from "@/entities/apps/records";
import { appsErrorText } from "@/entities/apps/texts";
import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { ApiError } from "@/shared/lib/http/ApiError";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { translate } from "@/shared/lib/i18n/translate";
import { isDocumentVisible } from "@/shared/lib/page-lifecycle/useDocumentVisible";
import type { AssistGrant } from "./composerAssistants";

const RENEWAL_MS = 50 * 60_000;
const RETRY_MS = 60_000;

type Failure =
  | { failure: "not_found" | "unavailable" | "error"; error: unknown }
  | { failure: "unavailable" | "no_access"; error: null };

/** `initial` opens the frame and stays; both are null for an assistant that reads nothing. */
export type AssistGrantsState =
  | { status: "pending" }
  | { status: "ready"; initial: AssistGrant | null; current: AssistGrant | null }
  | ({ status: "failed" } & Failure);

function assistFailureKind(error: unknown): "not_found" | "unavailable" | "error" {
  if (extractErrorCode(error) === "ASSISTANT_NOT_FOUND") return "not_found";
  return error instanceof ApiError && (error.status === 502 || error.status === 503)
    ? "unavailable"
    : "error";
}

export function assistGrantFailureText({ failure, error }: Failure): string {
  switch (failure) {
    case "not_found":
      return translate("Этот помощник больше недоступен");
    case "unavailable":
      return translate("Помощник сейчас недоступен — попробуйте чуть позже");
    case "no_access":
      return translate("Помощнику не удалось открыть доступ к этой переписке");
    default:
      return appsErrorText(error, translate("Помощнику не удалось открыть доступ к этой переписке"));
  }
}

const note = (message: string, data?: unknown) =>
  telemetry.addBreadcrumb({ category: "assist", message, level: "info", data });

interface GrantRun {
  teamId: string;
  botId: string;
  thread: AssistThread;
}

/** The latest run for a bot and a conversation, and what it has to wait for. */
const latestRuns = new Map<string, { run: symbol; revoking?: Promise<void> }>();

/** Lets a bot read a conversation until the returned function is called. */
export function holdAssistGrants(
  { teamId, botId, thread }: GrantRun,
  tell: (state: AssistGrantsState) => void,
): () => void {
  const key = [teamId, botId, thread.threadId, thread.streamId, thread.bridgeId].join("|");
  const run = Symbol(key);
  const revoking = latestRuns.get(key)?.revoking;
  latestRuns.set(key, { run, revoking });

  let isOver = false;
  let isAsking = false;
  let initial: AssistGrant | null = null;
  let grantedAt = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function revoke() {
    // What a newer run has been granted is the same right.
    if (latestRuns.get(key)?.run !== run) return;
    const revoking = revokeAssistGrants(teamId, botId, thread).catch((error) =>
      note("отзыв не вышел", { status: error instanceof ApiError ? error.status : null }),
    );
    latestRuns.set(key, { run, revoking });
  }
  function askLater(ms: number) {
    clearTimeout(timer);
    timer = setTimeout(ask, ms);
  }

  async function ask() {
    if (isAsking) return;
    isAsking = true;
    try {
      // On its way it could take back what is granted now.
      await revoking;
      const answer = isOver ? null : await requestAssistGrants(teamId, botId, thread);
      if (answer) take(answer);
    } catch (error) {
      note("выдача не вышла", { status: error instanceof ApiError ? error.status : null });
      if (isOver) return;
      if (initial) askLater(RETRY_MS);
      else tell({ status: "failed", failure: assistFailureKind(error), error });
    } finally {
      isAsking = false;
    }
  }

  function take(answer: Awaited<ReturnType<typeof requestAssistGrants>>) {
    if (answer.kind === "unsupported") {
      note("POST /assist_grants нет на сервере — без грантов");
      if (!initial && !isOver) tell({ status: "ready", initial: null, current: null });
      return;
    }
    if (answer.mainDeniedReason) {
      note("главный тред не выдан", { reason: answer.mainDeniedReason });
      const isForNow = answer.mainDeniedReason === "temporarily_unavailable";
      if (isOver) return;
      if (initial) askLater(isForNow ? RETRY_MS : RENEWAL_MS);
      else tell({ status: "failed", failure: isForNow ? "unavailable" : "no_access", error: null });
      return;
    }
    if (isOver) return revoke();
    const current = { main: thread, granted: answer.granted };
    initial ??= current;
    grantedAt = Date.now();
    tell({ status: "ready", initial, current });
    askLater(RENEWAL_MS);
  }

  /** Hidden pages have slow timers. */
  const renewIfDue = () => {
    if (isDocumentVisible() && initial && Date.now() - grantedAt >= RENEWAL_MS) void ask();
  };
  document.addEventListener("visibilitychange", renewIfDue);
  void ask();
  return () => {
    isOver = true;
    clearTimeout(timer);
    document.removeEventListener("visibilitychange", renewIfDue);
    if (initial) revoke();
  };
}
