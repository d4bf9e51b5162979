import { bodyOf, fetchAnswer } from "./answer";
import { normalizeAuthorFields } from "./authorFields";
import { withTimeoutSignal } from "./timeoutSignal";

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
  const signal = withTimeoutSignal(init.signal, limit);
  const body = bodyOf(await fetchAnswer(url, { ...init, headers, signal }));
  normalizeAuthorFields(body);
  return body as T;
}

function defaultTimeout(body: RequestInit["body"]): number {
  return body instanceof FormData ? FORM_TIMEOUT_MS : TIMEOUT_MS;
}
