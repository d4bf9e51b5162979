/*
 * Offers a profile link for copying or for the system's share sheet. Sharing that fails, even
 * because the browser has no such function, ends in copying; a cancelled one ends quietly.
 */
import { isAbortError } from "@/shared/lib/async/abort";
import { copyWithToast } from "@/shared/lib/copyWithToast";
import { translate } from "@/shared/lib/i18n/translate";

export function useProfileLinkSharing(link: string, title: string) {
  const copy = () =>
    copyWithToast(link, translate("Ссылка скопирована"), translate("Не удалось скопировать ссылку"));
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
