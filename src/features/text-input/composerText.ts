import type { ChangeEvent, ClipboardEvent, CompositionEvent, KeyboardEvent, SyntheticEvent } from "react";
import type { MentionEntity } from "@/entities/drafts/records";
import type { MentionEntityType } from "@/entities/messages/records";

export interface MentionCandidate {
  id: string;
  entityType: MentionEntityType;
  name: string;
  /** Where it was found. */
  resolution: string;
  rank: number;
}

export type SlashCategory = "documents" | "contacts" | "relations";

export type SlashItem =
  | { kind: "category"; id: SlashCategory; label: string }
  | { kind: "document" | "contact" | "thread" | "channel-thread"; id: string; label: string };

export type SuggestionsState = "ready" | "loading" | "empty" | "error";

export type FormatAction =
  | "bold"
  | "italic"
  | "strike"
  | "inlineCode"
  | "codeBlock"
  | "link"
  | "checklist"
  | "bulletList"
  | "orderedList"
  | "plain"
  | "newline";

type Field = HTMLTextAreaElement;
type ChosenBy = "keyboard" | "mouse";

/** The text of a composer with its mentions, and the lists that offer more of them. */
export interface ComposerTextValue {
  composerText: string;
  setComposerText: (text: string) => void;
  mentionEntities: MentionEntity[];
  mentionSelection: { start: number; end: number };

  mentionCandidates: MentionCandidate[];
  mentionCandidatesState: SuggestionsState;
  mentionCandidatesErrorMessage?: string;
  mentionListId: string;
  mentionQuery: string;
  activeMentionIndex: number;
  activeMentionOptionId?: string;
  isMentionOpen: boolean;

  slashItems: SlashItem[];
  slashListId: string;
  slashLevel: 1 | 2;
  slashCategory?: SlashCategory;
  slashItemsState: Exclude<SuggestionsState, "error">;
  activeSlashIndex: number;
  activeSlashOptionId?: string;
  isSlashOpen: boolean;

  setActiveMentionIndex: (index: number) => void;
  setActiveSlashIndex: (index: number) => void;
  closeMentionSuggestions: () => void;
  selectMentionCandidate: (
    candidate: MentionCandidate,
    index: number,
    source: ChosenBy,
    field?: Field | null,
  ) => void;
  selectSlashItem: (item: SlashItem, index: number, source: ChosenBy, field?: Field | null) => void;

  handleComposerChange: (event: ChangeEvent<Field>) => void;
  handleComposerSelectionChange: (event: SyntheticEvent<Field>) => void;
  /** True: the key has done its work. */
  handleComposerKeyDown: (event: KeyboardEvent<Field>) => boolean;
  handleComposerCompositionStart: () => void;
  handleComposerCompositionEnd: (event: CompositionEvent<Field>) => void;
  /** False: the text is pasted as it is. */
  handleComposerPaste: (event: ClipboardEvent<Field>) => boolean;

  applyComposerFormatting: (action: FormatAction, field?: Field | null) => void;
  insertDocumentReference: (document: { id: string; name: string }, field?: Field | null) => void;
  insertTextAtCursor: (text: string, field?: Field | null) => void;
  insertEmojiAtCursor: (emoji: string, field?: Field | null) => void;
  replaceComposerRange: (start: number, end: number, text: string, field?: Field | null) => void;
}
