/*
 * Turns a refresh token into new tokens through one or more requests that may overlap inside a
 * single promise. Each request ends in `succeed` or `retryOrFail`, which share the counters, the
 * last refusal and one abort controller. Settling aborts that controller, which stops the other
 * requests and the waiting timers. The kind of error a request ends with decides whether another
 * one follows.
 */
import { getAuthApiBase } from "@/shared/config/apiBase";
import { sleepWithSignal } from "../async/abort";
import { appendAuthJournal, errorName } from "../diagnostics/authJournal";
import { ApiError } from "../http/ApiError";
import { NoAnswerError } from "../http/answer";
import { apiRequest } from "../http/apiRequest";
import { readErrorFields } from "../http/errors";
import { isBrowserOffline } from "../platform/useIsOnline";
import { toEpochMs } from "../time";
import { asFilledText, asRecord } from "../wire/fields";
import { retryBackoffDelay } from "./queryPolicies";

/** What the service gives for a refresh token. */
export interface IssuedTokens {
  access: string;
  /**
   * Epoch ms, or null when the answer gives no usable time.
   */
  accessExpiresAt: number | null;
  refresh: string;
}

/** The service refuses this refresh token (401), or answers without an access token (200). */
export class RefreshRejectedError extends Error {
  override readonly name = "RefreshRejectedError";

  constructor(
    message: string,
    readonly status: number,
    readonly errorCode: string | null,
  ) {
    super(message);
  }
}

class RefreshTimeoutError extends NoAnswerError {
  override readonly name = "RefreshTimeoutError";

  constructor() {
    super(`Refresh auth timeout after ${EXCHANGE_LIMIT_MS}ms`);
  }
}

export const EXCHANGE_LIMIT_MS = 60_000;
/**
 * Closes 15 s before the whole exchange is cut off, so an attempt started at 44 s still has 16 s
 * to be answered.
 */
const START_WINDOW_MS = 45_000;
const HEDGE_AFTER_MS = 15_000;

/**
 * Exchanges the refresh token on a bad line: a second request goes out beside one that hangs, failures that may pass
 * are tried again, and the first success wins, also over a refusal that came while another request was running.
 */
export function exchangeRefreshToken(refreshToken: string): Promise<IssuedTokens> {
  return new Promise((resolve, reject) => {
    const startedAt = performance.now();
    // Also the mark that the promise is settled: answers that come later see it aborted and change
    // nothing.
    const settled = new AbortController();
    let attempts = 0;
    let running = 0;
    let rejection: RefreshRejectedError | null = null;

    const after = (ms: number, run: () => void) => {
      sleepWithSignal(ms, settled.signal).then(run, () => {});
    };
    // Judges the moment the attempt would begin: at 44 s with a delay of 2 s it gives 46 s, which
    // is too late.
    const mayStart = (inMs: number) =>
      performance.now() + inMs - startedAt < START_WINDOW_MS && !isBrowserOffline();
    const fail = (error: unknown) => {
      settled.abort();
      reject(error);
    };

    const start = () => {
      attempts++;
      running++;
      const attempt = attempts;
      const sentAt = performance.now();
      let isRunning = true;

      // Every attempt sets its own, so if all of them hang, requests go out at about 0, 15 and 30
      // s; at 45 s the window is shut.
      after(HEDGE_AFTER_MS, () => {
        if (!isRunning || !mayStart(0)) return;
        appendAuthJournal("refresh_hedge", { attempt: attempts + 1 });
        start();
      });

      const succeed = (tokens: IssuedTokens) => {
        if (settled.signal.aborted) return;
        settled.abort();
        const ttlMs = tokens.accessExpiresAt === null ? null : tokens.accessExpiresAt - Date.now();
        appendAuthJournal("refresh_ok", {
          attempts,
          ms: Math.round(performance.now() - startedAt),
          accessTtlS: ttlMs === null ? null : Math.round(ttlMs / 1000),
        });
        resolve(tokens);
      };

      const retryOrFail = (error: unknown) => {
        if (settled.signal.aborted) return;
        isRunning = false;
        running--;
        appendAuthJournal("refresh_attempt_failed", {
          attempt,
          ms: Math.round(performance.now() - sentAt),
          ...describeRefreshError(error),
        });
        if (error instanceof RefreshRejectedError) rejection = error;
        // The request still running may yet succeed, so the last one to fail decides. A refusal
        // kept from an earlier one then outweighs its error, and nothing is retried.
        if (running > 0) return;
        const delay = retryBackoffDelay(attempts - 1);
        if (rejection) fail(rejection);
        else if (mayPass(error) && mayStart(delay)) after(delay, start);
        else fail(error);
      };

      requestTokens(refreshToken, settled.signal).then(succeed, retryOrFail);
    };

    // Limits the exchange as a whole; the single requests have no timeout of their own.
    after(EXCHANGE_LIMIT_MS, () => {
      appendAuthJournal("refresh_timeout", { attempts });
      fail(new RefreshTimeoutError());
    });
    start();
  });
}

async function requestTokens(refreshToken: string, signal: AbortSignal): Promise<IssuedTokens> {
  const url = `${getAuthApiBase()}/auth/refresh`;
  const answer = asRecord(
    await apiRequest<unknown>(url, {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify({ refresh: refreshToken }),
      signal,
      timeoutMs: null,
    }).catch((error: unknown) => {
      if (!(error instanceof ApiError) || error.status !== 401) throw error;
      throw new RefreshRejectedError(error.serverMessage ?? "refresh rejected", 401, error.errorCode);
    }),
  );
  // A page of a hotel's network, for example.
  if (!answer) throw new TypeError("The answer to the renewal is no record");
  // An error sent with a success status. As a 502 it counts as passing and is tried again, where a
  // missing access token would be taken for a refusal.
  if ("error_code" in answer) {
    const { errorCode, serverMessage } = readErrorFields(answer);
    throw new ApiError({
      status: 502,
      url,
      body: answer,
      errorCode,
      serverMessage,
      message: serverMessage ?? `error envelope in 2xx refresh response (${errorCode})`,
    });
  }
  const data = asRecord(answer.data);
  const access = asFilledText(data?.access);
  if (!access) throw new RefreshRejectedError("Сервер не выдал токен доступа", 200, null);
  // Without a new refresh token in the answer, the one just sent stays in use.
  return {
    access,
    accessExpiresAt: toEpochMs(data?.access_expires_at),
    refresh: asFilledText(data?.refresh) ?? refreshToken,
  };
}

/**
 * Errors without an HTTP status, such as a lost connection or an answer that is no record, are
 * worth another try; a 403 is final.
 */
function mayPass(error: unknown): boolean {
  if (!(error instanceof ApiError)) return true;
  return error.status >= 500 || error.status === 408 || error.status === 429;
}

/** For the journal. */
export function describeRefreshError(error: unknown): Record<string, unknown> {
  if (error instanceof RefreshRejectedError) {
    return { kind: "rejected", status: error.status, errorCode: error.errorCode };
  }
  if (error instanceof ApiError) {
    const { status, errorCode, serverMessage } = error;
    return { kind: "http", status, errorCode, serverMessage };
  }
  return { kind: "network", errorName: errorName(error) };
}
