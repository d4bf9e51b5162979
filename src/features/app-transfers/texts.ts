import type { TransferKeep, TransferOffer } from "@/entities/app-transfers/records";
import { failureDataOf, parsePlanLimit } from "@/entities/apps/texts";
import { tokenPriceText } from "@/features/app-purchase/purchasePrompt";
import { ApiError } from "@/shared/lib/http/ApiError";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { translate } from "@/shared/lib/i18n/translate";
import { type MoneyValue, makeMoney } from "@/shared/lib/money/money";
import { AccessDeniedError } from "@/shared/lib/session/errors";
import { asNumber, parseList } from "@/shared/lib/wire/fields";
import type { MemberId } from "@/shared/lib/wire/ids";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

export type TransferRole = "giver" | "receiver";

export const transferOfferRole = (
  { giver, receiver }: TransferOffer,
  viewerId: MemberId | null,
): TransferRole | null => (viewerId === receiver.id ? "receiver" : viewerId === giver.id ? "giver" : null);

// --- what is offered ---

const quote = (names: readonly string[]) => names.map((name) => `«${name}»`).join(", ");

const transferItemLabels = ({ kind, cards, installations }: TransferOffer): string[] =>
  (kind === "CARDS" ? cards : installations).map(({ name }) => name || translate("без названия"));

/** One text for a single thing, and one for several. */
function itemsText(offer: TransferOffer, texts: Record<TransferOffer["kind"], [string, string]>): string {
  const labels = transferItemLabels(offer);
  return translate(texts[offer.kind][labels.length === 1 ? 0 : 1], { names: quote(labels) });
}

export const transferOfferTitle = (offer: TransferOffer) =>
  itemsText(offer, {
    INSTALLATIONS: ["Установка {{names}}", "Установки {{names}}"],
    CARDS: ["Приложение {{names}}", "Приложения {{names}}"],
  });

export const transferCounterpartName = ({ giver, receiver }: TransferOffer, role: TransferRole | null) =>
  role === "giver" ? receiver.name || translate("Получатель") : giver.name || translate("Отдающий");

export function transferOfferSummary(offer: TransferOffer, role: TransferRole | null): string {
  const items = itemsText(offer, {
    INSTALLATIONS: ["установку {{names}}", "установки {{names}}"],
    CARDS: ["приложение {{names}}", "приложения {{names}}"],
  });
  if (role === "giver") return translate("Вы предлагаете {{items}}", { items });
  return translate("{{name}} предлагает вам {{items}}", {
    name: transferCounterpartName(offer, role),
    items,
  });
}

export const transferPriceText = (price: number) =>
  price > 0 ? tokenPriceText(price) : translate("Бесплатно");

/** The giver's own copies that go with what he gives away. */
export const removedGiverCopyNames = ({ removedCopies, cards }: TransferOffer): string[] =>
  (removedCopies ?? []).map(
    (id) => cards.find(({ appGlobalId }) => appGlobalId === id)?.name || translate("без названия"),
  );

const STATES: Record<TransferOffer["state"], string> = {
  PENDING: "Ждёт ответа",
  IN_PROGRESS: "Идёт передача",
  TRANSFERRED: "Передано",
  DECLINED: "Отклонено",
  REVOKED: "Отозвано",
  EXPIRED: "Истекло",
  UNKNOWN: "Закрыто",
};

export const transferStateText = (state: TransferOffer["state"], role: TransferRole | null) =>
  translate(state === "PENDING" && role === "receiver" ? "Ждёт вашего ответа" : STATES[state]);

type KeepText = [label: string, hint: string];

const GIVER_KEEPS: Record<TransferKeep, KeepText> = {
  ACCESS_GRANTS: [
    "Сохранить доступы других людей",
    "Без отметки выданные вами доступы снимутся. Ссылки на установку погаснут в любом случае.",
  ],
  GIVER_CONTAINERS_BOTS: [
    "Оставить ботов в моих чатах и командах",
    "Без отметки боты приложения выйдут оттуда, где состоите вы, а получатель — нет.",
  ],
  BRIDGE_RELATIONS: [
    "Сохранить связи бриджей с чатами",
    "Без отметки связи диалогов бриджей с чатами снимутся.",
  ],
  DOMAINS: [
    "Передать вместе с доменами",
    "Без отметки домены установки снимутся. Платные домены дальше оплачивает получатель.",
  ],
};

const RECEIVER_KEEPS: Record<TransferKeep, KeepText> = {
  ACCESS_GRANTS: ["Доступы других людей", "Без отметки доступы, выданные отдающим, снимутся."],
  GIVER_CONTAINERS_BOTS: [
    "Боты в чатах отдающего",
    "Без отметки боты приложения выйдут из чатов и команд, где состоит отдающий, а вы — нет.",
  ],
  BRIDGE_RELATIONS: ["Связи бриджей с чатами", "Без отметки связи диалогов бриджей с чатами снимутся."],
  DOMAINS: ["Домены установки", "Без отметки домены снимутся. Платные домены с передачи оплачиваете вы."],
};

export function transferKeepText(keep: TransferKeep, role: TransferRole | null) {
  const [label, hint] = (role === "giver" ? GIVER_KEEPS : RECEIVER_KEEPS)[keep];
  return { label: translate(label), hint: translate(hint) };
}

// --- what went wrong ---

const FAILED_TRIES: Record<string, string> = {
  INSUFFICIENT_FUNDS: "у получателя не хватило средств",
  APP_TRANSFER_PAYMENT_EXPIRING: "истёк срок заморозки оплаты",
  APP_TRANSFER_PAYMENT_ROLLED_BACK: "заморозка оплаты снята",
  BUILDER_EXPORT_FAILED: "билдер отдающего не выгрузил приложение",
  BUILDER_IMPORT_FAILED: "билдер получателя не загрузил приложение",
  TRUNK_NUMBER_TAKEN: "номер транка уже занят у получателя",
};

/** Why the last try to hand it over has ended without success. */
export const transferFailureText = (code: string | null) =>
  translate(FAILED_TRIES[code ?? ""] ?? code ?? "UNKNOWN");

const ERRORS: Record<string, string> = {
  TRANSFER_TO_SELF: "Себе передать нельзя — выберите другого человека",
  RECEIVER_NOT_FOUND: "Этому человеку передать нельзя — выберите другого получателя",
  NOT_CARD_AUTHOR: "Передать приложение может только его автор",
  CARD_WITHOUT_AUTHOR: "У приложения нет автора — передать его нельзя",
  CARD_NOT_FOUND: "Приложения нет в каталоге — возможно, его удалили",
  INSTALLATION_NOT_FOUND: "Установка не найдена — возможно, её удалили или она в другой юрисдикции",
  NOT_INSTALLATION_OWNER: "Передать установку может только её владелец",
  INSTALLATION_PLACED_BY_APP: "Эту установку поставил билдер — передать её можно только вместе с приложением",
  BRANCH_BUILD_NOT_TRANSFERABLE:
    "Установку на сборке из ветки нельзя передать в другую юрисдикцию без самого приложения",
  RECEIVER_HAS_RIGHT: "Получатель уже купил это приложение сам — передать установку нельзя",
  RECEIVER_HAD_BUILDER: "У получателя уже есть или был свой билдер — передать билдер нельзя",
  BUILDER_NOT_READY: "Билдер отдающего или получателя сейчас не готов к передаче — попробуйте позже",
  RECEIVER_LOCATION_UNAVAILABLE: "Передача в юрисдикцию получателя пока не настроена",
  TRANSFER_OFFER_EXISTS: "Это уже есть в другом незакрытом предложении",
  BILLING_UNAVAILABLE: "Касса не отвечает — попробуйте позже",
  TRANSFER_OFFER_NOT_FOUND: "Предложение не найдено — возможно, его отозвали",
  TRANSFER_OFFER_CLOSED: "Предложение уже закрыто",
  KEEP_NOT_OFFERED: "Отметки изменились — обновите предложение",
  INSUFFICIENT_FUNDS: "Не хватает средств на балансе — пополните его и примите снова",
  SUBSCRIPTION_REQUIRED: "Чтобы принять приложения, нужна подписка — оформите её и примите снова",
  IMAGE_REBUILD_IN_PROGRESS: "Приложение ещё готовится — примите, когда оно будет готово",
  TRANSFER_IN_PROGRESS: "Идёт передача — дождитесь её исхода",
  FORBIDDEN_ACTOR: "Передачей распоряжается только человек",
  VALIDATION_ERROR: "Сервер не принял данные — обновите страницу и попробуйте снова",
  marketplace_unauthorized: "Передача сейчас не работает — попробуйте позже",
  marketplace_error: "Маркетплейс не смог выполнить действие — попробуйте позже",
  NODE_REFUSED: "Нода получателя отклонила действие — попробуйте позже",
  marketplace_unavailable: "Сервис передачи временно недоступен — попробуйте позже",
  NODE_UNAVAILABLE: "Сервис передачи временно недоступен — попробуйте позже",
};

export function transferErrorText(error: unknown, fallback: string): string {
  if (!(error instanceof ApiError || error instanceof AccessDeniedError)) return fallback;
  const code = extractErrorCode(error);
  if (code === "SUBSCRIPTION_INSTALLATION_LIMIT") return planLimitText(error);
  const known = ERRORS[code ?? ""];
  if (known) return translate(known);
  const isAway = !code && [502, 503, 504].includes(error.status);
  return isAway ? translate("Сервис передачи временно недоступен — попробуйте позже") : fallback;
}

function planLimitText(error: unknown): string {
  const { incoming = null, ...limit } = parsePlanLimit(error) ?? {};
  return incoming === null
    ? translate("Работает столько приложений, сколько разрешает план — остановите лишние или повысьте план")
    : translate(
        "План разрешает {{max}} работающих приложений, работают {{running}}, а принять нужно {{incoming}} — остановите лишние или повысьте план",
        { ...limit, incoming },
      );
}

/** The open offer that already names one of these things. */
export const existingTransferOfferId = (error: unknown): string | null =>
  extractErrorCode(error) === "TRANSFER_OFFER_EXISTS"
    ? normalizeWireId(failureDataOf(error)?.offer_id)
    : null;

/** Which things have stood in the way of an offer. */
export function conflictingTransferItemIds(error: unknown): string[] {
  const { installation_ids: installations, app_global_ids: apps } = failureDataOf(error) ?? {};
  return [...parseList(installations, normalizeWireId), ...parseList(apps, normalizeWireId)];
}

/** What the receiver has and what he needs, when that isn't enough. */
export function insufficientFundsDetail(error: unknown): { balance: MoneyValue; price: number } | null {
  const isShort =
    extractErrorCode(error) === "INSUFFICIENT_FUNDS" || (error instanceof ApiError && error.status === 402);
  const data = isShort ? failureDataOf(error) : null;
  const [balance, price, scale] = [data?.balance, data?.price, data?.fraction_scale].map(asNumber);
  if (balance == null || price == null || !scale) return null;
  return { balance: makeMoney(balance, asNumber(data?.balance_fractions) ?? 0, scale), price };
}
