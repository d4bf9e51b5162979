import { useEffect, useState } from "react";
import { hasCardBlock } from "@/entities/messages/cardBlocks";
import { parseGifMessage } from "@/entities/messages/gif";
import { attachmentSummaryText } from "@/entities/messages/preview";
import type { ThreadMessage } from "@/entities/messages/records";
import { stickerPrimaryEmoji } from "@/entities/messages/sticker";
import { drawnAfterStart, lazyAfterStart, loadAfterStart } from "@/shared/lib/react/afterStart";
import { FormattedText } from "@/widgets/message-text/MessageMarkdown";
import { plainParagraphs } from "@/widgets/message-text/paragraphs";
import { attachmentKindTag } from "./attachmentLabels";
import { isFromElsewhere } from "./messageFlags";

export const MessageAttachments = lazyAfterStart(
  () => import("@/widgets/attachments/MessageAttachments"),
  ({ attachments }) => attachmentSummaryText(attachments),
);
/** In an answer. */
export const AttachmentThumb = drawnAfterStart(
  () => import("./AttachmentThumb"),
  ({ attachment }) => attachmentKindTag(attachment),
);
export const BotAuthorLabel = drawnAfterStart(
  () => import("@/features/user-card/BotAuthorLabel"),
  ({ name }) => name,
);
export const SystemNotice = lazyAfterStart(() => import("./SystemNotice"));
export const StickerMessage = lazyAfterStart(
  () => import("./StickerMessage"),
  ({ sticker }) => stickerPrimaryEmoji(sticker),
);
export const GifMessage = lazyAfterStart(
  () => import("./GifMessage"),
  ({ url }) => url,
);
export const WebPageCard = lazyAfterStart(() => import("./WebPageCard"));
export const OutsideDelivery = lazyAfterStart(() => import("./OutsideDelivery"));
export const OriginLabels = lazyAfterStart(() => import("./OriginLabels"));
export const messageCards = loadAfterStart(() => import("@/widgets/message-cards/MessageCard"));
export const outsideMessages = loadAfterStart(() => import("@/widgets/bridge-message/OutsideMessage"));
export const appCards = loadAfterStart(() => import("@/widgets/app-cards/AppCard"));
/** For answers to a part of a message. */
export const quotePlaces = loadAfterStart(() => import("./quotePlaces"));
/** Only under one's own message that isn't out yet. */
export const UploadProgressLine = lazyAfterStart(() => import("./UploadProgressLine"));
export const MissingFilesPicker = lazyAfterStart(() => import("./MissingFilesPicker"));

const NO_MESSAGES: never[] = [];

/**
 * False until all that the first messages hold can be drawn, as their rows would change their height else. Those that
 * come later find the parts loaded.
 */
export function useAreDrawable(messages: readonly ThreadMessage[] = NO_MESSAGES): boolean {
  const [isSettled, setSettled] = useState(false);
  const missing = isSettled ? [] : missingParts(messages);
  useEffect(() => {
    if (isSettled || messages.length === 0) return;
    // What can't be loaded now must not hide the rest.
    void Promise.allSettled(missingParts(messages).map((part) => part.load())).then(() => setSettled(true));
  }, [isSettled, messages]);
  return missing.length === 0;
}

function missingParts(messages: readonly ThreadMessage[]) {
  const needed: [{ current?: unknown; load(): Promise<unknown> }, (message: ThreadMessage) => boolean][] = [
    [FormattedText.part, ({ text }) => text !== "" && !plainParagraphs(text)],
    [MessageAttachments.part, ({ attachments }) => attachments.length > 0],
    [SystemNotice.part, ({ systemNotification }) => Boolean(systemNotification)],
    [StickerMessage.part, ({ sticker }) => Boolean(sticker)],
    [GifMessage.part, ({ text }) => parseGifMessage(text) !== null],
    [WebPageCard.part, ({ webPage }) => Boolean(webPage)],
    [OriginLabels.part, isFromElsewhere],
    [OutsideDelivery.part, ({ publishedChannels }) => Boolean(publishedChannels?.[0]?.deliveryStatus)],
    [messageCards, ({ text }) => hasCardBlock(text)],
    [appCards, ({ text }) => hasCardBlock(text)],
    [outsideMessages, ({ outside }) => outside !== undefined],
  ];
  return needed.flatMap(([part, isFor]) => (!part.current && messages.some(isFor) ? part : []));
}
