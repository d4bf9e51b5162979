import { ApiError } from "./ApiError";
import { recordUserBlocked } from "./blockedUser";
import { readErrorFields } from "./errors";

export interface Answer {
  status: number;
  /** After redirects. */
  url: string;
  headers: Headers;
  body: unknown;
}

export async function answerOf(response: Response, requestedUrl: string): Promise<Answer> {
  const { status, headers, url } = response;
  return { status, headers, url: url || requestedUrl, body: await readResponseBody(response) };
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

export function refusal(answer: Answer): ApiError {
  const fields = readErrorFields(answer.body);
  recordUserBlocked(answer.status, fields.errorCode, answer.body, answer.url);
  return new ApiError({ ...answer, ...fields });
}
