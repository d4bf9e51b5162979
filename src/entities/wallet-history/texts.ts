/*
 * Holds the labels for the codes of wallet entries, fines, stops and billing periods, and
 * translates them when asked. Codes that arrive as plain strings go through `labelOf`, which
 * answers null for what it doesn't know, so that callers choose their own fallback. Stop reasons,
 * who stopped an app and period units are looked up directly, since their types admit only the
 * listed keys.
 */
import { translate } from "@/shared/lib/i18n/translate";

/** What a cost was for. */
const RESOURCE_KINDS = {
  AI: "ИИ",
  APPLICATION: "Приложение",
  STORAGE: "Хранилище",
  DOMAIN: "Домены",
};
/**
 * Taken from the table, so a new row there widens this type and what `isResourceKind` accepts
 * together.
 */
export type ResourceKind = keyof typeof RESOURCE_KINDS;

/** Why tokens came or went. */
const CREDIT_KINDS = {
  PURCHASE: "Пополнение",
  BONUS: "Бонус",
  CORRECTION: "Корректировка",
  REFUND: "Возврат",
  APP_PURCHASE_HOLD: "Покупка приложения",
  APP_PURCHASE_HOLD_RETURN: "Возврат за приложение",
  APP_SALE: "Продажа приложения",
  APP_TRANSFER_HOLD: "Получение приложения",
  APP_TRANSFER_HOLD_RETURN: "Возврат за передачу",
  APP_TRANSFER_PROCEEDS: "Передача приложения",
  FINE: "Штраф",
  SUBSCRIPTION: "Подписка",
  SUBSCRIPTION_UPGRADE: "Повышение плана",
  SUBSCRIPTION_EXPIRY: "Сгорели токены подписки",
  SUBSCRIPTION_PAUSE: "Токены подписки отложены",
  SUBSCRIPTION_RESUME: "Отложенные токены вернулись",
};

const FINE_REASONS = {
  ABUSE: "Злоупотребление",
  CHARGEBACK: "Платёж оспорен банком",
  TERMS_VIOLATION: "Нарушение условий",
  OTHER: "Другое",
};

const STOP_REASONS = {
  INSUFFICIENT_FUNDS: "Закончились средства",
  NO_WALLET: "Нет кошелька",
  ABUSE: "Нарушение правил",
  MANUAL: "Остановлено вручную",
  TRANSFER: "Идёт передача новому владельцу",
  SUBSCRIPTION_LIMIT: "Превышен предел подписки",
};

const STOPPED_BY = { USER: "остановил пользователь", SYSTEM: "остановила система" };

const PERIODS = { MONTH: "в месяц", WEEK: "в неделю", DAY: "в день", HOUR: "в час" };

/** For codes that a newer service may have added to. */
const labelOf = (labels: Record<string, string>) => (code: string | null) => {
  // An own-property check, because a code such as "constructor" would otherwise find a member
  // inherited from Object.
  const label = code !== null && Object.hasOwn(labels, code) ? labels[code] : undefined;
  return label ? translate(label) : null;
};

export const isResourceKind = (code: string | null): code is ResourceKind =>
  code !== null && Object.hasOwn(RESOURCE_KINDS, code);

/**
 * The tables are bound once at load, but `translate` runs at each call.
 */
export const resourceKindLabel = labelOf(RESOURCE_KINDS);
export const creditKindLabel = labelOf(CREDIT_KINDS);
export const fineReasonLabel = labelOf(FINE_REASONS);

/** Why an app stands still, and through whom. */
export const stopReasonLabel = (reason: keyof typeof STOP_REASONS) => translate(STOP_REASONS[reason]);
export const stoppedByLabel = (who: keyof typeof STOPPED_BY) => translate(STOPPED_BY[who]);

/** Stands behind an amount. */
export const periodUnitLabel = (unit: keyof typeof PERIODS | null) =>
  translate(unit ? PERIODS[unit] : "за период");
