import { createAbortError } from "../async/abort";
import { type Answer, bodyOf, fetchAnswer, NoAnswerError, parseBody } from "./answer";
import type { ApiRequestOptions } from "./apiRequest";
import { withTimeoutSignal } from "./timeoutSignal";

type OnUploadProgress = (loadedBytes: number, totalBytes: number) => void;

/** For uploads: like `apiRequest`, but with progress and, unless asked for, without a time limit. */
export async function requestWithProgress<T>(
  url: string,
  {
    timeoutMs = null,
    onUploadProgress,
    ...init
  }: ApiRequestOptions & { onUploadProgress?: OnUploadProgress } = {},
): Promise<T> {
  const signal = withTimeoutSignal(init.signal, timeoutMs);
  const answer =
    onUploadProgress && typeof XMLHttpRequest !== "undefined"
      ? await sendXhr(url, init, signal, onUploadProgress)
      : await fetchAnswer(url, { ...init, signal });
  return bodyOf(answer) as T;
}

// fetch cannot tell how much of a body has left.
function sendXhr(
  url: string,
  init: RequestInit,
  signal: AbortSignal | null,
  onUploadProgress: OnUploadProgress,
): Promise<Answer> {
  return new Promise((resolve, reject) => {
    if (signal?.aborted) return reject(abortReason(signal));
    const xhr = new XMLHttpRequest();
    xhr.open(init.method ?? "GET", url);
    new Headers(init.headers).forEach((value, name) => {
      xhr.setRequestHeader(name, value);
    });

    let total = 0;
    xhr.upload.onprogress = (event) => {
      if (!event.lengthComputable) return;
      total = event.total;
      onUploadProgress(event.loaded, total);
    };
    xhr.upload.onload = () => onUploadProgress(total, total);

    const abort = () => xhr.abort();
    signal?.addEventListener("abort", abort, { once: true });
    xhr.onloadend = () => signal?.removeEventListener("abort", abort);
    xhr.onload = () => {
      const body = xhr.status === 204 ? undefined : parseBody(xhr.responseText);
      const headers = parseXhrHeaders(xhr.getAllResponseHeaders());
      resolve({ status: xhr.status, url: xhr.responseURL || url, headers, body });
    };
    xhr.onerror = () => reject(new NoAnswerError("Failed to fetch"));
    xhr.onabort = () => reject(abortReason(signal));
    xhr.send((init.body as XMLHttpRequestBodyInit | null | undefined) ?? null);
  });
}

/** A timeout stays one. */
function abortReason(signal: AbortSignal | null): unknown {
  return signal?.reason?.name === "TimeoutError" ? signal.reason : createAbortError();
}

function parseXhrHeaders(text: string): Headers {
  const headers = new Headers();
  for (const line of text.trim().split(/[\r\n]+/)) {
    const colon = line.indexOf(":");
    if (colon < 1) continue;
    try {
      headers.append(line.slice(0, colon).trim(), line.slice(colon + 1).trim());
    } catch {
      // A name that no header may have.
    }
  }
  return headers;
}
