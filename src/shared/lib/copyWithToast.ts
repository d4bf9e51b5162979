import { translate } from "./i18n/translate";
import { copyTextToClipboard } from "./platform/copyTextToClipboard";
import { appToast } from "./toast";

/** Says whether it was copied. */
export async function copyWithToast(
  text: string,
  doneText = translate("Скопировано"),
  failedText = translate("Не удалось скопировать"),
): Promise<void> {
  if (await copyTextToClipboard(text)) appToast.success(doneText);
  else appToast.error(failedText);
}
