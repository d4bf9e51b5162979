import type { RefObject } from "react";
import type { ComposerValue } from "@/features/conversation/composerValue";
import { singleEmojiOf } from "@/features/emoji/singleEmoji";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { findEmojiShortcodeQuery } from "./emojiShortcode";

const EmojiSuggestions = lazyAfterStart(() => import("./EmojiSuggestions"));
const StickerStrip = lazyAfterStart(() => import("./StickerStrip"));

interface EmojiOffersProps {
  composer: ComposerValue;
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
