import { translate } from "@/shared/lib/i18n/translate";

type CallAction = "recording" | "transcription" | "reset" | "dtmf" | "invite";

const FORBIDDEN = "Нет прав на это действие";
const UNAVAILABLE = "Расшифровка сейчас недоступна — попробуйте позже";
const NO_DIGITS = "Не удалось отправить цифры";

const ACTION_ERRORS: Partial<Record<string, string>> = {
  ACCESS_DENIED: FORBIDDEN,
  FORBIDDEN,
  RECORDING_NOT_CONFIGURED: "Запись не настроена на сервере",
  SUBSCRIPTION_OPTION_REQUIRED: "Расшифровка не входит в подписку",
  TRANSCRIPTION_UNAVAILABLE: UNAVAILABLE,
  SERVICE_AGENT_UNAVAILABLE: UNAVAILABLE,
  NO_ACTIVE_CALL: "Звонок уже завершён",
};

/** Why something that was done in a call didn't work. */
export function callActionErrorMessage(code: string | null, action: CallAction): string {
  const reason = code?.toUpperCase() ?? "";
  if (action === "recording" && reason === "ACCESS_DENIED") return translate("call.recording.accessDenied");
  const known = ACTION_ERRORS[reason];
  if (known && !(known === UNAVAILABLE && action === "dtmf")) return translate(known);
  if (action === "dtmf") return translate(NO_DIGITS);
  return translate(action === "recording" ? "call.recording.error" : "Не удалось выполнить действие");
}

const ONLY_CALLER = "Отменить вызов может тот, кто позвал, или администратор";

const CANCEL_ERRORS: Partial<Record<string, string>> = {
  FORBIDDEN: ONLY_CALLER,
  ACCESS_DENIED: ONLY_CALLER,
  THREAD_NOT_FOUND: "Чат не найден",
};

export const inviteCancelErrorMessage = (code: string | null) =>
  translate(CANCEL_ERRORS[code?.toUpperCase() ?? ""] ?? "Не удалось отменить вызов — попробуйте ещё раз");

const PHONE_STATES: Partial<Record<string, string>> = {
  dialing: "Набираем…",
  ringing: "Звонит…",
  answered: "На связи",
  failed: "Не удалось дозвониться",
  cancelled: "Вызов отменён",
  hangup: "Положили трубку",
};

const PHONE_FAILURES: Partial<Record<string, string>> = {
  busy_or_declined: "Занято или отклонено",
  no_answer: "Нет ответа",
  trunk_failure: "Сбой линии",
};

/** How far a phone has been dialled; both as `PhoneState` keeps them. */
export function phoneStateLabel(state: string, reason: string | null): string | null {
  const text = (state === "failed" && PHONE_FAILURES[reason ?? ""]) || PHONE_STATES[state];
  return text ? translate(text) : null;
}
