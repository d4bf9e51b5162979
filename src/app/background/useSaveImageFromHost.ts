import { useEffect } from "react";
import { getDesktopBridge } from "@/shared/lib/desktop/bridge";
import { downloadUrlAsFile } from "@/shared/lib/download";
import { translate } from "@/shared/lib/i18n/translate";
import { isSafeMediaUrl } from "@/shared/lib/safeUrl";
import { appToast } from "@/shared/lib/toast";

/** "Save image" in the desktop application's menu: only the page can read the pictures of its messages. */
export function useSaveImageFromHost(): void {
  useEffect(
    () =>
      getDesktopBridge()?.onSaveImage?.(({ url, x, y }) => {
        // A frame may show a picture whose address is a script.
        const isPicture = url && (isSafeMediaUrl(url) || /^data:image\//i.test(url));
        if (!isPicture) return;
        downloadUrlAsFile(url, imageFileNameAt(document.elementFromPoint(x, y))).catch(() =>
          appToast.error(translate("Не удалось скачать файл")),
        );
      }),
    [],
  );
}

function imageFileNameAt(element: Element | null): string | undefined {
  if (!(element instanceof HTMLImageElement)) return undefined;
  return (element.alt || element.title).trim().split(/[\\/]/).pop() || undefined;
}
