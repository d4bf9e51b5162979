/*
 * Maps one block of a card to the component that draws it, choosing by the block's `t`. Blocks
 * that only show something get their fields spread as props. Those tied to their place in the card
 * get the block with its index and card, while form fields get the block and the card alone, as
 * they store their values under the block's id.
 */
import type { CardBlock } from "@/entities/messages/cards";
import { CodeBlock } from "@/shared/ui/markdown/CodeBlock";
import { CardActionsBlock } from "./CardActionsBlock";
import { CardAnimShelf } from "./CardAnimShelf";
import { CardList, CardPoll, CardRatingBlock } from "./CardChoices";
import { CardKeyValues, CardPeople, CardStats, CardSteps, CardTable } from "./CardFacts";
import {
  CardChecklistField,
  CardChoiceField,
  CardDateField,
  CardInputField,
  CardSelectField,
  CardSliderField,
  CardStepperField,
  CardToggleField,
} from "./CardFields";
import { CardChartBlock, CardGaugeBlock, CardProgressBlock, CardTimerBlock } from "./CardFigures";
import { CardImageBlock } from "./CardImageBlock";
import { CardChips, CardHeading, CardNoteBlock } from "./CardTexts";
import type { CardState } from "./cardState";
import { QloCardText } from "./QloCardText";

interface CardBlockViewProps {
  block: CardBlock;
  index: number;
  card: CardState;
}

export function CardBlockView({ block, ...place }: CardBlockViewProps) {
  // `place` keeps `card` as well, so spreading it hands on both the index and the card.
  const { card } = place;
  switch (block.t) {
    case "text":
      return <QloCardText text={block.text} />;
    case "header":
      return <CardHeading {...block} />;
    case "note":
      return <CardNoteBlock {...block} />;
    case "code":
      // The language reaches CodeBlock as a class name: "ts" becomes "language-ts", and without a
      // language no such class is built.
      return <CodeBlock code={block.text} className={block.lang && `language-${block.lang}`} />;
    case "divider":
      return <hr />;
    case "kv":
      return <CardKeyValues {...block} />;
    case "table":
      return <CardTable {...block} />;
    case "stats":
      return <CardStats {...block} />;
    case "chips":
      return <CardChips {...block} />;
    case "steps":
      return <CardSteps {...block} />;
    case "people":
      return <CardPeople {...block} />;
    case "timer":
      return <CardTimerBlock {...block} />;
    case "progress":
      // The index is needed from here on: progress, gauge, chart and anim blocks build their
      // `blockKey` from the place, and answers from lists, polls, ratings and actions carry it as
      // `blockIndex`.
      return <CardProgressBlock block={block} {...place} />;
    case "chart":
      return <CardChartBlock block={block} {...place} />;
    case "gauge":
      return <CardGaugeBlock block={block} {...place} />;
    case "image":
      return <CardImageBlock block={block} {...place} />;
    case "anim":
      return <CardAnimShelf block={block} {...place} />;
    case "list":
      return <CardList block={block} {...place} />;
    case "poll":
      return <CardPoll block={block} {...place} />;
    case "rating":
      return <CardRatingBlock block={block} {...place} />;
    case "actions":
      return <CardActionsBlock block={block} {...place} />;
    case "input":
      return <CardInputField block={block} card={card} />;
    case "select":
      return <CardSelectField block={block} card={card} />;
    case "choice":
      return <CardChoiceField block={block} card={card} />;
    case "toggle":
      return <CardToggleField block={block} card={card} />;
    case "slider":
      return <CardSliderField block={block} card={card} />;
    case "stepper":
      return <CardStepperField block={block} card={card} />;
    case "checklist":
      return <CardChecklistField block={block} card={card} />;
    case "date":
      return <CardDateField block={block} card={card} />;
    default:
      // Fails type checking when a kind of block has no case above. At run time an unknown `t`
      // draws nothing, and the rest of the card is unaffected.
      block satisfies never;
      return null;
  }
}
