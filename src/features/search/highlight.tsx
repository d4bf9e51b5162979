import type { ReactNode } from "react";
import { hasCardBlock, stripCardBlocks } from "@/entities/messages/cardBlocks";
import { escapeComparisons, unescapeComparisons } from "@/entities/messages/comparisons";
import { plainEmphasis, plainListMarkers, replaceMentionTokens } from "@/entities/messages/plainText";
import { teamRosterMentionLookup } from "@/entities/team-overview/membersStore";
import { foldText } from "@/shared/lib/text/foldText";

const MAX_TERMS = 24;
const MIN_TERM_LENGTH = 2;
const SERVER_MARK = /<em>(.*?)<\/em>/gs;
/** A card whose end the service has cut off. */
const CARD_OPENING = /```[ \t]*qlo-(?:card|action)[^\n]*/g;
const MENTION = /[@[]\[[^\]\s]*\]/g;
/** The rest of a mention that the service has cut through, at either end of the snippet. */
const CUT_MENTION = /(?<=^…)(?:\[?[a-z_-]*:)?[\da-f:-]*\]{1,2}|[@[]\[[\w:-]*(?=…$)/g;
/** One of the two signs around bold words, when the service has cut off the other. */
const CUT_BOLD = /(?<=^…[^*]*[^*\s])\*\*(?![\p{L}\p{N}])|\*\*(?=[\p{L}\p{N}<«][^*]*…$)/gu;

/** A task whose first sign the service has cut off. */
const CUT_TASK = /(?<=^…)(?=\[[ xX]\] )/;

const ENTITIES: Record<string, string> = {
  "&amp;": "&",
  "&lt;": "<",
  "&gt;": ">",
  "&quot;": '"',
  "&#39;": "'",
  "&nbsp;": " ",
};
export const decodeBasicEntities = (text: string) =>
  text.replace(/&(?:amp|lt|gt|quot|#39|nbsp);/g, (entity) => ENTITIES[entity] ?? entity);

/** A part of a found message: what the service has marked in it, else the words of the query. */
export function renderSearchSnippet(text: string, query = ""): ReactNode {
  // The service searches the written form of a mention too, and marks what it finds in it.
  const whole = text.replace(MENTION, (token) => token.replace(SERVER_MARK, "$1")).replace(CUT_MENTION, "");
  const named = replaceMentionTokens(whole, teamRosterMentionLookup);
  const written = hasCardBlock(named)
    ? stripCardBlocks(named)
        .replace(CARD_OPENING, " ")
        .replace(/[ \t]{2,}/g, " ")
        .trim()
    : named;
  const visible = plainEmphasis(
    plainListMarkers(withoutQuoteSigns(written.replace(CUT_BOLD, "").replace(CUT_TASK, "\n- "))),
  );
  if (!visible.includes("<em>")) return highlightQueryTerms(decodeBasicEntities(visible), query);
  return markMatches(visible.split(SERVER_MARK), decodeBasicEntities);
}

const withoutQuoteSigns = (text: string) =>
  unescapeComparisons(escapeComparisons(text.replace(/^ {0,3}&gt;/gm, ">")).replace(/^(?: {0,3}> ?)+/gm, ""));

/** For names, which are shown as they were written. */
export function highlightQueryTerms(text: string, query: string): ReactNode {
  const terms = foldText(query)
    .split(/\s+/)
    .filter((word) => word.length >= MIN_TERM_LENGTH)
    .slice(0, MAX_TERMS)
    // Only these: in a Unicode pattern an escaped "-" is an error.
    .map((word) => word.replace(/[\\^$.*+?()[\]{}|/]/g, "\\$&"));
  if (terms.length === 0) return text;
  let at = 0;
  const parts = foldText(text)
    .split(new RegExp(`(${terms.join("|")})`, "u"))
    .map(({ length }) => {
      at += length;
      return text.slice(at - length, at);
    });
  return markMatches(parts);
}

/** What is around the matches and the matches in turn, as a split by a pattern with one group gives them. */
function markMatches(parts: readonly string[], decode = (part: string) => part): ReactNode {
  return parts.map((part, index) =>
    index % 2 === 0 ? (
      decode(part)
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: a match has no identity but its place
      <mark key={index} className="rounded-xs bg-primary/15 font-medium text-foreground">
        {decode(part)}
      </mark>
    ),
  );
}
