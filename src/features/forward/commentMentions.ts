import type { MentionEntity } from "@/entities/drafts/records";
import { mentionAt, replaceRangeWithMentions } from "@/features/text-input/mentionRanges";
import { matchesSearchText } from "@/shared/lib/text/matchesSearchText";

export interface MentionPerson {
  id: string;
  name: string;
  avatarUrl?: string | null;
}

/** What somebody writes to the messages that he forwards. Two people of one name are told apart by their places. */
export interface ForwardComment {
  text: string;
  mentions: readonly MentionEntity[];
}

const MAX_SUGGESTIONS = 6;

/** What was typed behind an "@" that asks for a name; null when the caret stands elsewhere. */
export function forwardCommentMentionQuery(textBeforeCaret: string): string | null {
  return /(?:^|\s)@([^\s@]{0,32})$/.exec(textBeforeCaret)?.[1] ?? null;
}

export function suggestForwardMentions(people: readonly MentionPerson[], query: string): MentionPerson[] {
  return people.filter(({ name }) => matchesSearchText(name, query)).slice(0, MAX_SUGGESTIONS);
}

/** Puts the person where the "@" and the query stand, and a space behind. */
export function mentionInComment(
  { text, mentions }: ForwardComment,
  caret: number,
  { id, name: label }: MentionPerson,
): ForwardComment & { caret: number } {
  const query = forwardCommentMentionQuery(text.slice(0, caret)) ?? "";
  const range = { start: caret - query.length - 1, end: caret };
  const added = mentionAt({ entityType: "user", id, label });
  return replaceRangeWithMentions(text, mentions, range, `@${label} `, [added]);
}
