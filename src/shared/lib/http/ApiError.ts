/** Every answer that is not a success, whatever its body. */
export class ApiError extends Error {
  override readonly name = "ApiError";
  readonly status: number;
  /** After redirects. */
  readonly url: string;
  readonly body: unknown;
  readonly headers: Headers;
  readonly errorCode: string | null;
  /** In the service's own words. Users read them only where no text of ours fits: see `failureText`. */
  readonly serverMessage: string | null;

  constructor(answer: {
    status: number;
    url: string;
    body?: unknown;
    headers?: Headers;
    message?: string;
    errorCode?: string | null;
    serverMessage?: string | null;
  }) {
    super(answer.message ?? `HTTP ${answer.status} for ${answer.url}`);
    this.status = answer.status;
    this.url = answer.url;
    this.body = answer.body;
    this.headers = answer.headers ?? new Headers();
    this.errorCode = answer.errorCode ?? null;
    this.serverMessage = answer.serverMessage ?? null;
  }
}
