import { ApiError } from "./ApiError";
import { normalizeAuthorFields } from "./authorFields";
import { recordUserBlocked } from "./blockedUser";
import { readErrorFields } from "./errors";

export interface ApiRequestOptions extends RequestInit {
  /** Null: no limit. */
  timeoutMs?: number | null;
}

const TIMEOUT_MS = 30_000;
const FORM_TIMEOUT_MS = 300_000;

/** One REST call: the parsed body of a success, `ApiError` for every other answer. */
export async function apiRequest<T>(url: string, options: ApiRequestOptions = {}): Promise<T> {
  const { timeoutMs, ...init } = options;
  const limit = timeoutMs === undefined ? defaultTimeout(init.body) : timeoutMs;
  const headers = new Headers(init.headers);
  if (typeof init.body === "string" && !headers.has("Content-Type")) {
    headers.set("Content-Type", "application/json");
  }
  const response = await fetch(url, { ...init, headers, signal: withTimeoutSignal(init.signal, limit) });
  const body = await readResponseBody(response);
  if (!response.ok) throw refusal({ ...answerHead(response, url), body });
  normalizeAuthorFields(body);
  return body as T;
}

/** A timeout ends the request with a TimeoutError, which is no cancellation. */
export function withTimeoutSignal(
  signal: AbortSignal | null | undefined,
  timeoutMs: number | null,
): AbortSignal | null {
  if (timeoutMs === null) return signal ?? null;
  const timeout = AbortSignal.timeout(timeoutMs);
  return signal ? AbortSignal.any([signal, timeout]) : timeout;
}

export async function readResponseBody(response: Response): Promise<unknown> {
  if (response.status === 204 || response.headers.get("content-length") === "0") return undefined;
  return parseBody(await response.text());
}

/** What is not JSON stays text. */
export function parseBody(text: string): unknown {
  if (!text) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

interface Answer {
  status: number;
  url: string;
  headers: Headers;
  body: unknown;
}

export function answerHead(response: Response, requestedUrl: string): Omit<Answer, "body"> {
  return { status: response.status, url: response.url || requestedUrl, headers: response.headers };
}

export function refusal(answer: Answer): ApiError {
  const fields = readErrorFields(answer.body);
  recordUserBlocked(answer.status, fields.errorCode, answer.body, answer.url);
  return new ApiError({ ...answer, ...fields });
}

function defaultTimeout(body: RequestInit["body"]): number {
  return body instanceof FormData ? FORM_TIMEOUT_MS : TIMEOUT_MS;
}
