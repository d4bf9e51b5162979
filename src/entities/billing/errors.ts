import { ApiError } from "@/shared/lib/http/ApiError";
import { AccessDeniedError } from "@/shared/lib/session/errors";
import { asNumber, asRecord, type WireRecord } from "@/shared/lib/wire/fields";
import { BILLING_ERROR_TEXTS } from "./errorTexts";

/** The service has a reason for its refusal. */
export class BillingRequestError extends Error {
  override readonly name = "BillingRequestError";
  readonly status: number;
  readonly serverMessage: string | null;
  /** What the reason is about, such as the least amount that can be paid. */
  readonly data: WireRecord | null;
  /** In seconds. */
  readonly retryAfter: number | null;

  constructor(
    readonly code: string,
    readonly retryable: boolean,
    refusal: ApiError,
  ) {
    super(code, { cause: refusal });
    this.status = refusal.status;
    this.serverMessage = refusal.serverMessage;
    this.data = readData(refusal);
    this.retryAfter = readRetryAfter(refusal.headers);
  }
}

/** The whole wallet is out of order. */
export class BillingUnavailableError extends Error {
  override readonly name = "BillingUnavailableError";

  constructor(cause?: unknown) {
    super("BILLING_UNAVAILABLE", { cause });
  }
}

export class BillingLimitTooLargeError extends Error {
  override readonly name = "BillingLimitTooLargeError";

  constructor(
    /** The largest page that the service gives, if it told. */
    readonly limit: number | null,
    cause?: unknown,
  ) {
    super("LIMIT_TOO_LARGE", { cause });
  }
}

/** Only the bank's side is out of order; another way to pay may work. */
const PAYMENT_OUTAGES = new Set(["ACQUIRING_UNAVAILABLE", "PAYMENTS_UNAVAILABLE"]);

/** What a failed call of the wallet throws. Failures that say nothing of the wallet stay as they are. */
export function toBillingError(error: unknown): unknown {
  const refusal = error instanceof AccessDeniedError ? error.originalError : error;
  if (!(refusal instanceof ApiError)) return error;
  const { errorCode: code, status } = refusal;
  if (code && PAYMENT_OUTAGES.has(code)) return new BillingRequestError(code, true, refusal);
  if (status === 503 || code === "BILLING_UNAVAILABLE") return new BillingUnavailableError(refusal);
  if (status === 400 && code === "LIMIT_TOO_LARGE") {
    return new BillingLimitTooLargeError(readLargestPage(refusal), refusal);
  }
  const told = readData(refusal)?.retryable;
  const isTold = typeof told === "boolean";
  if (!code || !(isTold || BILLING_ERROR_TEXTS.has(code) || SPECIAL_CODES.has(code))) return error;
  const mayPass = status >= 500 || code === "RENEWAL_RETRY_RATE_LIMITED";
  return new BillingRequestError(code, isTold ? told : mayPass, refusal);
}

/** Known too; their texts depend on what the service tells beside the code. */
const SPECIAL_CODES = new Set([
  "SUBSCRIPTION_CHANNEL_CONFLICT",
  "SUBSCRIPTION_RETRY_NOT_AVAILABLE",
  "RENEWAL_RETRY_RATE_LIMITED",
  "AMOUNT_BELOW_MINIMUM",
]);

const readData = ({ body }: ApiError) => asRecord(asRecord(body)?.data);

function readLargestPage(refusal: ApiError): number | null {
  for (const wire of [asRecord(refusal.body), readData(refusal)]) {
    for (const name of ["limit", "max_limit", "maxLimit"]) {
      const limit = asNumber(wire?.[name]);
      if (limit !== null) return limit;
    }
  }
  return null;
}

/** The header may also hold a date. */
export function readRetryAfter(headers: Headers): number | null {
  const text = headers.get("retry-after")?.trim() ?? "";
  return /^\d+$/.test(text) && Number(text) > 0 ? Number(text) : null;
}
