/*
 * Turns a refusal to add bots into a sentence that names them. The error's code picks a set of
 * texts, the ids are dug out of the chain of errors, and the number of names found decides between
 * the forms.
 */
import { extractErrorCode } from "@/shared/lib/http/errors";
import { translate } from "@/shared/lib/i18n/translate";
import { asList, asRecord, asText, isObject } from "@/shared/lib/wire/fields";

const TEXTS: ReadonlyMap<string | null, { none: string; one: string; several: string }> = new Map([
  [
    "DIGITAL_USERS_ADDING_DISABLED",
    {
      none: "Владелец запретил добавлять этого бота в чаты.",
      one: "Владелец запретил добавлять бота {{names}} в чаты.",
      several: "Владельцы запретили добавлять ботов {{names}} в чаты.",
    },
  ],
  [
    "DIGITAL_USER_ACCESS_DENIED",
    {
      none: "Этот бот вам недоступен — добавить его может только тот, кому открыто его приложение.",
      one: "Бот {{names}} вам недоступен — добавить его может только тот, кому открыто его приложение.",
      several: "Боты {{names}} вам недоступны — добавить их может только тот, кому открыты их приложения.",
    },
  ],
]);

/**
 * Bounds the search, so errors that refer to each other in a circle can't keep it going.
 */
const MAX_LEVELS = 5;

/** Names the bots that may not be added; null when the failure has another reason. */
export function digitalUserAddErrorText(
  error: unknown,
  nameOf: (botId: string) => string | undefined,
): string | null {
  const texts = TEXTS.get(extractErrorCode(error));
  if (!texts) return null;
  // A bot whose name is unknown or blank becomes an empty array, which flatMap removes.
  const names = findBotIds(error).flatMap((id) => nameOf(id)?.trim() || []);
  const text = names.length === 0 ? texts.none : names.length === 1 ? texts.one : texts.several;
  return translate(text, { names: names.map((name) => `«${name}»`).join(", ") });
}

function findBotIds(error: unknown, level = 1): string[] {
  if (!isObject(error)) return [];
  const ids = asRecord(asRecord(error.body)?.data)?.digital_user_ids;
  // The first error that has the field ends the search, even when its value is no list.
  if (ids !== undefined || level === MAX_LEVELS) return asList(ids).flatMap((id) => asText(id) ?? []);
  return findBotIds(error.originalError ?? error.cause, level + 1);
}
