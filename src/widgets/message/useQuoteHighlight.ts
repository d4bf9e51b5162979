import { type RefObject, useEffect, useEffectEvent, useState } from "react";
import { takeQuoteJump } from "@/entities/messages/quoteJump";
import type { ReplyQuote } from "@/entities/messages/records";
import { followQuote, quoteOccurrenceIndex, replyQuoteMatches } from "@/entities/messages/replyQuotes";
import { trimLongText } from "@/widgets/message-text/longText";
import { quotePlaces } from "./laterParts";
import type { MessageRowProps } from "./messageRowProps";

/**
 * Marks the words that a reply quoted, when the reader has followed it to this message. True when they stand where a
 * long text is folded.
 */
export function useQuoteHighlight(
  bubble: RefObject<Element | null>,
  { message: { id, text }, isHighlighted }: MessageRowProps,
): boolean {
  const [jump, setJump] = useState<{ quote: ReplyQuote; isFolded: boolean } | null>(null);
  const arrive = useEffectEvent(() => {
    const taken = takeQuoteJump(id);
    const quote = taken && followQuote(text, taken);
    if (quote && replyQuoteMatches(text, quote)) setJump({ quote, isFolded: isFolded(text, quote) });
  });
  useEffect(() => {
    if (isHighlighted) arrive();
  }, [isHighlighted]);

  const highlight = useEffectEvent(async (message: Element, quote: ReplyQuote) => {
    const { highlightQuoteInMessage } = await quotePlaces.load();
    highlightQuoteInMessage(message, text, quote);
  });
  useEffect(() => {
    const message = bubble.current;
    if (!jump || !message) return;
    // The list may need some frames to come here.
    const arrival = new IntersectionObserver((entries) => {
      if (!entries.at(-1)?.isIntersecting) return;
      arrival.disconnect();
      void highlight(message, jump.quote);
    });
    arrival.observe(message);
    return () => arrival.disconnect();
  }, [jump, bubble]);

  return jump?.isFolded ?? false;
}

function isFolded(text: string, quote: ReplyQuote): boolean {
  const { trimmed } = trimLongText(text);
  const shownPlaces = quoteOccurrenceIndex(trimmed, { ...quote, offset: trimmed.length });
  return quoteOccurrenceIndex(text, quote) >= shownPlaces;
}
