import { translate } from "./i18n/translate";
import { copyTextToClipboard } from "./platform/copyTextToClipboard";
import { appToast } from "./toast";

/** Says whether it was copied. */
export async function copyWithToast(
  text: string,
  doneText = translate("Скопировано"),
  failedText = translate("Не удалось скопировать"),
): Promise<boolean> {
  const isCopied = await copyTextToClipboard(text);
  if (isCopied) appToast.success(doneText);
  else appToast.error(failedText);
  return isCopied;
}
