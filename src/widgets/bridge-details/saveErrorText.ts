import { translate } from "@/shared/lib/i18n/translate";
import { isAccessDeniedError } from "@/shared/lib/session/errors";

/** Why a bridge stays as it was. */
export const bridgeSaveErrorText = (error: unknown, otherwise = "Не удалось сохранить"): string =>
  translate(isAccessDeniedError(error) ? "Изменить может только админ или владелец моста" : otherwise);
