import { isAbortError } from "@/shared/lib/async/abort";
import { translate } from "@/shared/lib/i18n/translate";
import { copyTextToClipboard } from "@/shared/lib/platform/copyTextToClipboard";
import { appToast } from "@/shared/lib/toast";

export function useProfileLinkSharing(link: string, title: string) {
  const copy = async () => {
    if (await copyTextToClipboard(link)) appToast.success(translate("Ссылка скопирована"));
    else appToast.error(translate("Не удалось скопировать ссылку"));
  };
  const share = async () => {
    try {
      await navigator.share({ title, url: link });
    } catch (error) {
      // Whoever closes the choice of receivers has changed his mind.
      if (!isAbortError(error)) await copy();
    }
  };
  return { copy, share, canShare: typeof navigator.share === "function" };
}
