import { useState } from "react";
import { updateThreadMessage } from "@/entities/messages/api";
import { hasCardBlock } from "@/entities/messages/cardBlocks";
import { parseGifMessage } from "@/entities/messages/gif";
import type { WebPagePreview } from "@/entities/messages/webPage";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";
import { isHttpsImageUrl } from "@/widgets/message-text/isHttpsImageUrl";
import type { MessageRowProps } from "./messageRowProps";

/** The page to show under a message, and the way to take it away for everybody. */
export function useWebPage({ message: { id, text, webPage }, thread }: MessageRowProps): {
  page: WebPagePreview | null;
  remove: () => Promise<void>;
} {
  const [removedUrl, setRemovedUrl] = useState<string | null>(null);
  const isShown =
    webPage && webPage.url !== removedUrl && !hasCardBlock(text) && !isPreviewOfTextGif(text, webPage.url);

  const remove = async () => {
    const { teamId, id: threadId, resource, streamId } = thread;
    if (!teamId || !webPage) return;
    setRemovedUrl(webPage.url);
    try {
      await updateThreadMessage(teamId, threadId, id, { web_page: null }, { resource, streamId });
    } catch {
      setRemovedUrl(null);
      appToast.error(translate("Не удалось убрать превью"));
    }
  };
  return { page: isShown ? webPage : null, remove };
}

/** The text shows the picture itself. */
export function isPreviewOfTextGif(text: string, url: string): boolean {
  if (!text || !URL.canParse(url)) return false;
  const { href } = new URL(url);
  const pictures = text.match(/https:\/\/\S+/gi)?.filter(isHttpsImageUrl) ?? [];
  const gifUrl = parseGifMessage(text)?.gifUrl;
  return [...pictures, ...(gifUrl ? [gifUrl] : [])].some((picture) => new URL(picture).href === href);
}
