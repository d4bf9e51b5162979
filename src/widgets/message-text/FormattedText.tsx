import { Fragment, type ReactNode } from "react";
import { cachedByText } from "@/entities/messages/cachedByText";
import { useSame } from "@/shared/lib/react/useSame";
import { drawMarkdown } from "@/shared/ui/markdown/drawMarkdown";
import { splitCitationSegments } from "./citationSegments";
import { DocumentQuote } from "./DocumentQuote";
import { MarkdownContext, type MarkdownSurroundings } from "./markdownContext";
import { MESSAGE_ELEMENTS } from "./markdownElements";
import { parseMessage } from "./messageTree";
import { drawParagraph, plainParagraphs } from "./paragraphs";

export default function FormattedText({ text, ...surroundings }: MarkdownSurroundings & { text: string }) {
  const { drawing, hasQuotes } = drawMessage(text);
  // The boxes of a text that is cut into pieces cannot be found in it again.
  const onToggleTaskItem = hasQuotes ? undefined : surroundings.onToggleTaskItem;
  return <MarkdownContext value={useSame({ ...surroundings, onToggleTaskItem })}>{drawing}</MarkdownContext>;
}

/** A list draws a row anew each time it comes into view, so its parsed text is kept. */
const drawMessage = cachedByText(600, (text): { drawing: ReactNode; hasQuotes: boolean } => {
  const segments = splitCitationSegments(text);
  return {
    hasQuotes: segments.length > 1 || segments[0]?.type === "citation",
    drawing: segments.map(({ href, content }, index) =>
      href !== undefined ? (
        // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of one text never change places
        <DocumentQuote key={index} href={href} content={content} />
      ) : (
        // biome-ignore lint/suspicious/noArrayIndexKey: as above
        <Fragment key={index}>{drawText(content)}</Fragment>
      ),
    ),
  };
});

function drawText(text: string): ReactNode {
  const paragraphs = plainParagraphs(text);
  if (paragraphs) return paragraphs.map(drawParagraph);
  return drawMarkdown(parseMessage(text), MESSAGE_ELEMENTS);
}
