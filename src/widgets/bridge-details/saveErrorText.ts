import { failureText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { isAccessDeniedError } from "@/shared/lib/session/errors";

/** Why a bridge stays as it was. */
export const bridgeSaveErrorText = (error: unknown, otherwise = "Не удалось сохранить"): string =>
  isAccessDeniedError(error)
    ? translate("Изменить может только админ или владелец моста")
    : failureText(error, translate(otherwise));
