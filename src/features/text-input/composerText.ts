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
