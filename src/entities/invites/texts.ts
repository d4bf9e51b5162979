import { ApiError } from "@/shared/lib/http/ApiError";
import { translate } from "@/shared/lib/i18n/translate";
import { AccessDeniedError } from "@/shared/lib/session/errors";
import { asFilledText, asRecord } from "@/shared/lib/wire/fields";

const INVALID = "Ссылка-приглашение недействительна или устарела. Попросите новую у того, кто вас пригласил.";
const FAILED = "Не удалось принять приглашение. Попробуйте ещё раз позже.";

/** By what a code contains: services word the same refusal in several ways. The first that fits counts. */
const CODE_TEXTS: [codes: RegExp, text: string][] = [
  [/JOIN_UNAVAILABLE/, "Сейчас вступить не получилось, попробуйте ещё раз."],
  [/EXPIRED/, "Срок действия ссылки-приглашения истёк. Попросите новую."],
  [/REVOK/, "Ссылку-приглашение отозвали. Попросите новую."],
  [/USED/, "Эта ссылка-приглашение уже использована. Попросите новую."],
  [/ALREADY/, "Вы уже состоите в этой команде."],
  [/LIMIT/, "Лимит переходов по этой ссылке исчерпан. Попросите новую."],
  [/NOT_FOUND/, "Ссылка-приглашение недействительна или устарела. Попросите новую."],
  [/TEAM.*(DELETED|DISABLED)|(DELETED|DISABLED).*TEAM/, "Команда недоступна или была удалена."],
];

/** Why somebody could not follow an invitation. */
export function inviteAcceptErrorText(error: unknown): string {
  const refusal = apiErrorOf(error);
  if (!refusal) return translate(FAILED);
  const body = asRecord(refusal.body);
  const nested = asRecord(body?.error);
  const code = [body?.error_code, nested?.code, body?.message, nested?.message]
    .map(asFilledText)
    .find((text) => text !== null);
  const text = code && CODE_TEXTS.find(([codes]) => codes.test(code.toUpperCase()))?.[1];
  if (text) return translate(text);
  // Some services answer with a sentence for the user.
  if (code && !/^[A-Z][A-Z\d_]*$|^HTTP\s\d/.test(code)) return code;
  return translate(refusal.status >= 400 && refusal.status < 500 ? INVALID : FAILED);
}

export function isRetryableInviteError(error: unknown): boolean {
  const refusal = apiErrorOf(error);
  if (!refusal) return true;
  const { status, errorCode } = refusal;
  return errorCode === "CHAT_JOIN_UNAVAILABLE" || status === 408 || status === 429 || status >= 500;
}

const apiErrorOf = (error: unknown): ApiError | null => {
  const refusal = error instanceof AccessDeniedError ? error.originalError : error;
  return refusal instanceof ApiError ? refusal : null;
};
