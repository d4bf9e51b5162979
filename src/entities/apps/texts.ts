import { ApiError } from "@/shared/lib/http/ApiError";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { failureText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { AccessDeniedError } from "@/shared/lib/session/errors";
import { asFilledText, asNumber, asRecord, type WireRecord } from "@/shared/lib/wire/fields";
import { parseJson } from "@/shared/lib/wire/parseJson";

const HOST_UNAVAILABLE = "Сервер установки недоступен, повторите позже";
const DOMAIN_REJECTED = "Сервер не принял настройку домена — обратитесь в поддержку";
const INSTALLATION_GONE = "Установка не найдена — возможно, приложение удалили";
const NOT_PUBLISHED = "Приложение ещё не опубликовано в каталоге — обновлять нечего";
const BRIDGE_GONE = "Мост удалён — обновите список";

/**
 * Searched for anywhere in an answer, since servers behind the service word their failures in their own ways. The
 * first of them counts.
 */
const TEXTS: readonly (readonly [code: string, text: string])[] = [
  ["INSTALLATION_STOPPED", "Приложение моста остановлено — попробуйте, когда его запустят"],
  ["TRANSFER_IN_PROGRESS", "Идёт передача приложения — попробуйте, когда она закончится"],
  ["INSTALLATION_UNHEALTHY", "Приложение не прошло проверку здоровья после запуска"],
  ["SERVER_ANGIE_UNREACHABLE", HOST_UNAVAILABLE],
  ["AGENT_UNREACHABLE", HOST_UNAVAILABLE],
  ["SERVER_ANGIE_REJECTED", DOMAIN_REJECTED],
  ["DOMAINS_APPLY_FAILED", DOMAIN_REJECTED],
  ["SERVER_ANGIE_UNAUTHORIZED", "Ошибка платформы — обратитесь в поддержку"],
  ["SUBSCRIPTION_REQUIRED", "Нужна подписка — без неё приложения не запускаются"],
  [
    "SUBSCRIPTION_INSTALLATION_LIMIT",
    "Работает столько приложений, сколько разрешает план — остановите другое или повысьте план",
  ],
  ["PRICE_CHANGED", "Цена изменилась"],
  ["INSUFFICIENT_FUNDS", "Не хватает средств на балансе — пополните его и попробуйте снова"],
  ["PURCHASE_IN_PROGRESS", "Покупка ещё идёт — попробуйте через минуту"],
  ["APP_ALREADY_PURCHASED", "Это приложение уже куплено"],
  ["APP_SELLER_IS_BUYER", "Своё приложение покупать не нужно"],
  ["PAID_INSTALL_BY_APP", "Платное приложение может запустить только человек"],
  ["LOW_BALANCE_THRESHOLD_BELOW_VERSION", "Такая граница ниже допустимой для приложения"],
  ["COMPLAINT_ALREADY_EXISTS", "Жалоба на эту покупку уже отправлена"],
  ["PURCHASE_NOT_FOUND", "Пожаловаться можно только на купленное приложение"],
  ["IMAGE_REBUILD_IN_PROGRESS", "Приложение ещё готовится — попробуйте, когда будет готово"],
  [
    "IMAGE_REBUILD_UNAVAILABLE",
    "Приложение не запустить: его сборки больше нет. Попросите автора опубликовать его заново.",
  ],
  ["IMAGE_REBUILD_BRANCH_MOVED", "Эта копия устарела — обновите приложение"],
  ["HOST_WITHOUT_RUNNER", "Этот сервер не может подготовить приложение"],
  ["already_installed", "Приложение уже есть у вас"],
  ["BUILDER_INSTALLATION_NOT_SHAREABLE", "Билдером нельзя поделиться"],
  ["DIGITAL_USER_NOT_ALLOWED", "Боту приложения доступ к установке не выдаётся — уберите его из списка"],
  ["NOT_A_MEMBER_OF_TARGET", "Вы не участвуете в этом чате"],
  ["TARGET_NOT_FOUND", "Чат не найден"],
  ["INSTALLATION_NOT_FOUND", INSTALLATION_GONE],
  ["SHARE_LINK_NOT_FOUND", "Ссылка уже отозвана"],
  ["SHARE_LINK_FAILED", "Не удалось выполнить действие со ссылкой — попробуйте ещё раз"],
  ["FORBIDDEN", "Делиться приложением могут только владелец и администраторы"],
  ["builder_not_installable", "Builder уже есть у вас"],
  ["bridge_already_exists", "Builder уже создан"],
  ["builder_create_failed", "Не удалось создать builder — сервер вернул ошибку, попробуйте позже"],
  ["bridge_not_found", BRIDGE_GONE],
  ["builder_not_sharable", "Builder нельзя расшаривать"],
  ["unknown_user", "Среди выбранных есть несуществующий пользователь — обновите список участников"],
  ["bad_uuid", "Некорректный идентификатор пользователя"],
  ["installation_not_found", INSTALLATION_GONE],
  ["share_failed", "Не удалось изменить доступ — попробуйте ещё раз"],
  ["not_published", NOT_PUBLISHED],
  ["not published", NOT_PUBLISHED],
  ["marketplace_error", "Маркетплейс не смог выполнить действие — попробуйте позже"],
  ["BRIDGE_NOT_FOUND", BRIDGE_GONE],
  ["APP_USER_NOT_FOUND", "У этого человека нет доступа — обновите список"],
  ["INVALID_ACCESS_TYPE", "Сервер не принял такие права — обновите страницу"],
  ["SET_ACCESS_TYPE_FAILED", "Не удалось изменить права — попробуйте ещё раз"],
  ["APP_NOT_FOUND", "Нет доступа к приложению"],
  ["APP_HAS_NO_DOMAIN", "У приложения нет адреса — открывать нечего"],
  ["CONNECTOR_UNREACHABLE", "Канал недоступен, попробуйте позже"],
  ["BRIDGE_THREAD_CANCEL_ERROR", "Не удалось отменить — попробуйте ещё раз"],
  ["ACCESS_DENIED", "Отменять чат может админ или владелец моста"],
  ["forbidden", "Недостаточно прав — действие доступно только владельцу"],
];

/** Any refusal of a right carries one of them, whatever was asked for. Its own words are true of each. */
const DENIALS: ReadonlySet<string> = new Set(["ACCESS_DENIED", "FORBIDDEN", "forbidden"]);

function bodyTextOf({ body }: ApiError): string {
  if (typeof body === "string") return body;
  try {
    return JSON.stringify(body) ?? "";
  } catch {
    return "";
  }
}

function bodyOf({ body }: ApiError): WireRecord | null {
  return asRecord(typeof body === "string" ? parseJson(body) : body);
}

/** What came with a failure of this kind; null for another one. */
function dataOf(error: unknown, code: string): WireRecord | null {
  const api = answerOf(error);
  if (!api) return null;
  const body = bodyOf(api);
  return (api.errorCode ?? body?.error_code) === code ? (asRecord(body?.data) ?? {}) : null;
}

function answerOf(error: unknown): ApiError | null {
  if (error instanceof AccessDeniedError) return error.originalError;
  return error instanceof ApiError ? error : null;
}

/** What came with a failure, beside its code. */
export function failureDataOf(error: unknown): WireRecord | null {
  const api = answerOf(error);
  return api && asRecord(bodyOf(api)?.data);
}

// --- ways out that a screen can offer ---

/** How many apps the plan lets run; null for another failure, or when it isn't told. */
export function parsePlanLimit(error: unknown) {
  const data = dataOf(error, "SUBSCRIPTION_INSTALLATION_LIMIT");
  const running = asNumber(data?.running_installations);
  const max = asNumber(data?.max_running_installations);
  if (running === null || max === null) return null;
  return { running, max, incoming: asNumber(data?.incoming_installations) };
}

export const isPlanLimitError = (error: unknown) =>
  extractErrorCode(error) === "SUBSCRIPTION_INSTALLATION_LIMIT";

export const isSubscriptionRequiredError = (error: unknown) =>
  extractErrorCode(error) === "SUBSCRIPTION_REQUIRED";

/** A better plan would help. */
export const isSubscriptionError = (error: unknown) =>
  isPlanLimitError(error) || isSubscriptionRequiredError(error);

export const isInsufficientFundsError = (error: unknown) =>
  extractErrorCode(error) === "INSUFFICIENT_FUNDS" ||
  (answerOf(error)?.status === 402 && !isSubscriptionRequiredError(error));

/** What the app costs now, when that is why it wasn't bought. */
export function priceChangedTo(error: unknown): number | null {
  const price = asNumber(dataOf(error, "PRICE_CHANGED")?.price);
  return price !== null && price >= 0 ? price : null;
}

export const minimumLowBalanceThreshold = (error: unknown) =>
  asNumber(dataOf(error, "LOW_BALANCE_THRESHOLD_BELOW_VERSION")?.minimum_low_balance_threshold);

const HOSTED_PATHS = ["/apps/installed/", "/apps/share-links", "/transfer-offers"];

/** The app's own server is away, not the service. */
export function isAppUnavailableError(error: unknown): boolean {
  if (!(error instanceof ApiError)) return false;
  const { status, url } = error;
  return (
    status === 503 || status === 504 || (status === 502 && HOSTED_PATHS.some((path) => url.includes(path)))
  );
}

// --- sentences ---

function deployFailureText(error: unknown): string | null {
  const data = dataOf(error, "DEPLOY_FAILED");
  if (!data) return null;
  const reason = asFilledText(data.reason);
  return reason
    ? translate("Приложение не запустилось: {{reason}}", { reason })
    : translate("Приложение не запустилось");
}

/** Why something about apps has failed. `fallback` only says what did: users don't read the words of servers. */
export function appsErrorText(error: unknown, fallback: string): string {
  const api = answerOf(error);
  if (!api) {
    const failedStart = error instanceof Error && deployFailureText(error.cause);
    return failedStart || failureText(error, fallback);
  }

  const limit = parsePlanLimit(api);
  if (limit) {
    const text = "Работают {{running}} из {{max}} приложений по плану — остановите другое или повысьте план";
    return translate(text, limit);
  }
  const failedStart = deployFailureText(api);
  if (failedStart) return failedStart;

  const isDenied = error instanceof AccessDeniedError;
  const body = bodyTextOf(api);
  const known = TEXTS.find(([code]) => body.includes(code) && !(isDenied && DENIALS.has(code)));
  if (known) return translate(known[1]);
  if (isDenied) return error.message;
  if (isAppUnavailableError(api)) return translate("Приложение временно недоступно — попробуйте позже");
  if (body.includes("marketplace_unavailable")) {
    return translate("Маркетплейс временно недоступен — попробуйте позже");
  }
  if (api.status === 413) return translate("Файл слишком большой — сервер принимает до 50 МБ");
  return fallback;
}

const SHARE_LINK_TEXTS = {
  not_found: "Ссылка больше не действует",
  not_a_member: "Ссылка работает только для участников этого чата",
  before_history: "Ссылку выписали до того, как вас позвали в чат. Попросите выписать её заново.",
};

export const shareLinkErrorText = (kind: keyof typeof SHARE_LINK_TEXTS) => translate(SHARE_LINK_TEXTS[kind]);
