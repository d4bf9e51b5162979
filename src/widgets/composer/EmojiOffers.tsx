import type { RefObject } from "react";
import { singleEmojiOf } from "@/features/emoji/singleEmoji";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { findEmojiShortcodeQuery } from "./emojiShortcode";
import type { ComposerController } from "./useComposerController";

const EmojiSuggestions = lazyAfterStart(() => import("./EmojiSuggestions"));
const StickerStrip = lazyAfterStart(() => import("./StickerStrip"));

interface EmojiOffersProps {
  composer: ComposerController;
  field: RefObject<HTMLTextAreaElement | null>;
}

/** Emoji for a name that is being typed, and stickers for an emoji that stands alone. */
export function EmojiOffers({ composer, field }: EmojiOffersProps) {
  const { composerText, mentionSelection, sendSticker, editingMessageId } = composer;
  const shortcode = findEmojiShortcodeQuery(composerText, mentionSelection.start);
  if (shortcode) return <EmojiSuggestions shortcode={shortcode} composer={composer} field={field} />;
  const emoji = sendSticker && !editingMessageId && singleEmojiOf(composerText);
  return emoji && <StickerStrip emoji={emoji} composer={composer} field={field} />;
}
