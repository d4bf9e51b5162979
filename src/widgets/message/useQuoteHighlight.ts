import { type RefObject, useEffect, useEffectEvent } from "react";
import { replaceMentionTokens } from "@/entities/messages/plainText";
import { highlightQuoteInMessage, takeQuoteJump } from "@/entities/messages/quoteJump";
import { quoteOccurrenceIndex, replyQuoteMatches } from "@/entities/messages/replyQuotes";
import type { MessageRowProps } from "./messageRowProps";

/** Marks the words that a reply quoted, when the reader has followed it to this message. */
export function useQuoteHighlight(
  bubble: RefObject<Element | null>,
  { message: { id, text }, mentionLookup, isHighlighted }: MessageRowProps,
): void {
  const highlight = useEffectEvent(() => {
    const quote = takeQuoteJump(id);
    if (!quote || !replyQuoteMatches(text, quote)) return;
    requestAnimationFrame(() => {
      if (!bubble.current) return;
      const occurrence = quoteOccurrenceIndex(text, quote);
      const shownQuote = replaceMentionTokens(quote.text, mentionLookup);
      if (!highlightQuoteInMessage(bubble.current, shownQuote, occurrence)) {
        highlightQuoteInMessage(bubble.current, quote.text, occurrence);
      }
    });
  });
  useEffect(() => {
    if (isHighlighted) highlight();
  }, [isHighlighted]);
}
