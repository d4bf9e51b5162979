import { create } from "zustand";
import { updateThreadMessage } from "@/entities/messages/api";
import { hasCardBlock } from "@/entities/messages/cardBlocks";
import { parseGifMessage } from "@/entities/messages/gif";
import type { ThreadMessage } from "@/entities/messages/records";
import type { WebPagePreview } from "@/entities/messages/webPage";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";
import { isHttpsImageUrl } from "@/widgets/message-text/isHttpsImageUrl";
import type { MessageRowProps } from "./messageRowProps";

type LinkingMessage = Pick<ThreadMessage, "id" | "text" | "webPage">;

/** By message, the address of the page that was taken away here. */
const useRemovedPages = create<Record<string, string | undefined>>()(() => ({}));

/** The page to show under a message. */
export function useWebPage(message: LinkingMessage): WebPagePreview | null {
  const removedUrl = useRemovedPages((urls) => urls[message.id]);
  return pageBut(removedUrl, message);
}

export const webPageOf = (message: LinkingMessage): WebPagePreview | null =>
  pageBut(useRemovedPages.getState()[message.id], message);

function pageBut(removedUrl: string | undefined, { text, webPage }: LinkingMessage): WebPagePreview | null {
  if (!webPage || webPage.url === removedUrl) return null;
  return hasCardBlock(text) || isPreviewOfTextGif(text, webPage.url) ? null : webPage;
}

/** Only workspaces take it away: personal chats of some regions stand in none. */
export const canRemoveWebPage = ({ thread }: Pick<MessageRowProps, "thread">): boolean =>
  Boolean(thread.teamId);

/** For everybody. */
export async function removeWebPage({
  message: { id, webPage },
  thread: { teamId, id: threadId, resource, streamId },
}: Pick<MessageRowProps, "message" | "thread">): Promise<void> {
  if (!teamId || !webPage) return;
  useRemovedPages.setState({ [id]: webPage.url });
  try {
    await updateThreadMessage(teamId, threadId, id, { web_page: null }, { resource, streamId });
  } catch {
    useRemovedPages.setState({ [id]: undefined });
    appToast.error(translate("Не удалось убрать превью"));
  }
}

/** The text shows the picture itself. */
export function isPreviewOfTextGif(text: string, url: string): boolean {
  if (!text || !URL.canParse(url)) return false;
  const { href } = new URL(url);
  const pictures = text.match(/https:\/\/\S+/gi)?.filter(isHttpsImageUrl) ?? [];
  const gifUrl = parseGifMessage(text)?.gifUrl;
  return [...pictures, ...(gifUrl ? [gifUrl] : [])].some((picture) => new URL(picture).href === href);
}
