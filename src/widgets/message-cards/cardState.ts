import type { MessageAttachment } from "@/entities/attachments/records";
import type { CardChoice } from "@/entities/messages/cardAnswersStore";
import type { CardBlock } from "@/entities/messages/cards";
import type { AppScreen } from "@/shared/lib/routes/appScreens";

/** The conversation that a card stands in. */
export interface CardPlace {
  teamId: string | null | undefined;
  threadId: string;
}

/** What the blocks of one card share. */
export interface CardState {
  messageId: string;
  createdAt: number;
  rev: number;
  place: CardPlace;
  attachments: readonly MessageAttachment[];
  openPicture?: (picture: MessageAttachment) => void;
  /** No answer can be given now. */
  isLocked: boolean;
  /** The id of the answer that is on its way. */
  pendingId: string | null;
  choice: CardChoice | undefined;
  /** What was typed and chosen, by field id. */
  form: Readonly<Record<string, string>>;
  setField(fieldId: string, value: string): void;
  /** Missing where nobody takes answers. */
  answer?: (choice: CardChoice, fields?: Record<string, string> | false) => void;
  /** What the card's fields hold now. */
  readFields(): Record<string, string>;
  /** Of the app that the card is from. */
  openOwnScreen?: (screen: AppScreen) => void;
}

export type BlockOf<Kind extends CardBlock["t"]> = Extract<CardBlock, { t: Kind }>;

export interface CardBlockProps<Kind extends CardBlock["t"]> {
  block: BlockOf<Kind>;
  /** Which one of the card's blocks it is. */
  index: number;
  card: CardState;
}

/** Blocks have no ids: their places name them. */
export const blockKey = ({ index, card }: Pick<CardBlockProps<"text">, "index" | "card">) =>
  `${card.messageId}:${index}`;
