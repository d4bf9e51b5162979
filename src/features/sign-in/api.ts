import { ApiError } from "@/shared/lib/http/ApiError";
import { apiRequest } from "@/shared/lib/http/apiRequest";
import { failureText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { believableExpiry } from "@/shared/lib/session/jwt";
import { toEpochMs } from "@/shared/lib/time";
import { asFilledText, asNumber, asRecord, asText } from "@/shared/lib/wire/fields";

const LONGEST_CODE = 12;
const CODE_CHANNELS = ["sms", "push", "system_chat", "telegram"] as const;
/** Where the code was sent. */
export type CodeChannel = (typeof CODE_CHANNELS)[number] | "unknown";

export interface CodeRequest {
  requestId: string;
  /** Epoch ms, by this device's clock. */
  expiresAt: number;
  /** Seconds. */
  resendAfter: number;
  codeLength: number;
  attemptsLeft: number | null;
  channel: CodeChannel;
}

export interface SignInError {
  message: string;
  errorCode: string;
  /** Seconds. */
  retryAfter?: number;
  attemptsLeft?: number;
  /** The country code of the region that the number belongs to. */
  wrongLocation?: string;
}

export interface VerifiedSession {
  access: string;
  access_expires_at: number;
  refresh: string | null;
  isNewUser: boolean;
}

type SignInResult<T> = { ok: true; data: T } | { ok: false; error: SignInError };

interface Options {
  authBase: string;
  signal?: AbortSignal;
}

export function requestSmsCode(
  phone: string,
  { forceSms = false, ...options }: Options & { forceSms?: boolean },
): Promise<SignInResult<CodeRequest>> {
  const body = { phone, ...(forceSms && { force: "sms" }) };
  return post("/auth/sms/", body, parseCodeRequest, "Не удалось отправить код", options);
}

export function verifySmsCode(
  requestId: string,
  code: string,
  options: Options,
): Promise<SignInResult<VerifiedSession>> {
  const body = { request_id: requestId, code };
  return post("/auth/sms/verify", body, parseVerifiedSession, "Ошибка проверки кода", options);
}

async function post<T>(
  path: string,
  body: object,
  parse: (data: unknown) => T | null,
  failure: string,
  { authBase, signal }: Options,
): Promise<SignInResult<T>> {
  try {
    const answer = await apiRequest<unknown>(authBase + path, {
      method: "POST",
      body: JSON.stringify(body),
      signal,
    });
    const data = parse(asRecord(answer)?.data);
    if (data) return { ok: true, data };
    return {
      ok: false,
      error: { message: translate("Некорректный ответ сервера"), errorCode: "BAD_RESPONSE" },
    };
  } catch (error) {
    return { ok: false, error: mapSignInError(error, translate(failure)) };
  }
}

export function parseCodeRequest(data: unknown): CodeRequest | null {
  const wire = asRecord(data);
  const requestId = asFilledText(wire?.request_id);
  const expiresAt = toEpochMs(wire?.expires_at);
  if (!wire || !requestId || expiresAt === null) return null;
  const named = asFilledText(wire.channel);
  const length = asNumber(wire.code_length) ?? 0;
  return {
    requestId,
    expiresAt: believableExpiry(expiresAt),
    resendAfter: asNumber(wire.resend_after) ?? 30,
    codeLength: Number.isInteger(length) && length > 0 && length <= LONGEST_CODE ? length : 6,
    attemptsLeft: asNumber(wire.attempts_left),
    channel: named
      ? (CODE_CHANNELS.find((known) => known === named) ?? "unknown")
      : wire.push_sent === true
        ? "push"
        : "sms",
  };
}

function parseVerifiedSession(data: unknown): VerifiedSession | null {
  const wire = asRecord(data);
  const access = asFilledText(wire?.access);
  const accessExpiresAt = asNumber(wire?.access_expires_at);
  if (!access || accessExpiresAt === null) return null;
  return {
    access,
    access_expires_at: accessExpiresAt,
    refresh: asFilledText(wire?.refresh),
    isNewUser: wire?.is_new_user === true,
  };
}

const SIGN_IN_ERROR_TEXTS: Record<string, string> = {
  INVALID_CODE: "Неверный код",
  SMS_RESEND_TOO_SOON: "Код уже отправлен — новый можно запросить чуть позже",
  SMS_PHONE_HOURLY_LIMIT: "Слишком много запросов кода на этот номер — попробуйте позже",
  SMS_PHONE_DAILY_LIMIT: "На сегодня запросы кода на этот номер закончились — попробуйте завтра",
  SMS_IP_HOURLY_LIMIT: "Слишком много запросов кода с этой сети — попробуйте позже",
  SMS_GLOBAL_LIMIT: "Сервис отправки кодов перегружен — попробуйте позже",
};

function mapSignInError(failure: unknown, fallback: string): SignInError {
  if (!(failure instanceof ApiError)) return { message: fallback, errorCode: "ERR" };
  const errorCode = failure.errorCode ?? String(failure.status);
  const known = SIGN_IN_ERROR_TEXTS[errorCode];
  const data = asRecord(asRecord(failure.body)?.data);
  return {
    message: known ? translate(known) : failureText(failure, fallback),
    errorCode,
    retryAfter: asNumber(data?.retry_after) ?? undefined,
    attemptsLeft: asNumber(data?.attempts_left) ?? undefined,
    wrongLocation: errorCode === "WRONG_LOCATION" ? readWrongLocation(data) : undefined,
  };
}

/** Only an answer that also names the servers of the region means that the number can sign in there. */
function readWrongLocation(data: ReturnType<typeof asRecord>): string | undefined {
  const hasServers = [data?.auth_api, data?.general_api].every((origin) =>
    asText(origin)?.trim().replace(/\/+$/, ""),
  );
  return (hasServers && asText(data?.location)?.trim()) || undefined;
}
