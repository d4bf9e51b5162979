import { translate } from "@/shared/lib/i18n/translate";
import type { AnyPersonId } from "@/shared/lib/wire/ids";
import { stripCardBlocks } from "./cardBlocks";
import { cardHeading } from "./cardHeading";
import { escapeComparisons, unescapeComparisons } from "./comparisons";
import { gifPreviewText } from "./gif";
import type { MentionEntityType } from "./records";
import { mentionEntityLabel, mentionTokenAt } from "./text";

/** The name of somebody or something that a text mentions. */
export type MentionNameResolver = (
  entityType: MentionEntityType,
  id: AnyPersonId,
) => string | null | undefined;

const LIST_LINE = /^([ \t]*)(?:([-*+])[ \t]+(?:\[([ xX])\](?:[ \t]+|$))?|(\d{1,3})[.)][ \t]+)(.*)$/;
const QUOTE_BEFORE_ANSWER = /^\s*(?:>[^\n]*\n\s*)+(?=[^\s>])/;
/** Between letters the sign is an apostrophe, as in "yo`q". */
const INLINE_CODE = /(?<![\p{L}\p{N}])`([^`]+)`|`([^`]+)`(?![\p{L}\p{N}])/gu;
/** Three waves mark nothing. */
const STRUCK_OUT = /(?<!~)~~(?!~)([\s\S]+?)~~(?!~)/g;
const LONE_SIGN = /(?<![\p{L}\p{N}*])\*\*(?=[\p{L}\p{N}])|(?<=[\p{L}\p{N}])\*\*(?![\p{L}\p{N}*])/gu;
/** A bracket that was opened before it isn't a part of it. */
const ADDRESS = /https?:\/\/(?:\([^\s()]*\)|[^\s()«»])+/g;
/** An address up to its last letter, as what follows may be the end of bold words, and names in code: "__init__.py". */
const MEANT_AS_TYPED = /https?:\/\/[^\s«»]*[\p{L}\p{N}/]|(?<!_)__[a-z]\w*(?<!_)__(?!_)/giu;
const MENTION_START = /@\[|\[\[|@user:|@agent:|@digital_user:/g;
/** No line shows as much, and the patterns below need the square of what a stranger may send. */
const MAX_LENGTH = 8000;
const NAMED_ENTITIES: ReadonlyMap<string, string> = new Map([
  ["nbsp", " "],
  ["amp", "&"],
  ["lt", "<"],
  ["gt", ">"],
  ["quot", '"'],
  ["apos", "'"],
]);

/**
 * A message in one line, wherever it has no more room: in notices, replies, pins. It keeps the words of code and links,
 * and of a quote that nothing answers.
 */
export function messagePlainText(text: string, resolveName?: MentionNameResolver): string {
  const named = replaceMentionTokens(decodeHtmlEntities(text), resolveName);
  const plain = plainListMarkers(
    escapeComparisons(gifPreviewText(stripCardBlocks(named)).slice(0, MAX_LENGTH))
      .replace(QUOTE_BEFORE_ANSWER, "")
      .replace(/:::qlo-citation\{[^}]*\}([\s\S]*?):::/g, "$1")
      .replace(/:::qlo-citation\{[^}]*\}\s*([\s\S]*)$/, "$1")
      .replace(/```(?:[\w#+.-]*[ \t\r]*\n)?([\s\S]*?)```/g, "$1")
      .replace(INLINE_CODE, "$1$2")
      .replace(/!?\[([^\]]*)\]\([^)]*\)/g, "$1"),
  );
  const shown = unescapeComparisons(
    besidesNames(plain, (text) =>
      text
        .replace(/(\*\*|__)([\s\S]+?)\1/g, "$2")
        .replace(/(?<![\\\p{L}\p{N}_*^)\]])\*(?!\s)([^*_\n]+)\*(?![\p{L}\p{N}_([])/gu, "$1")
        .replace(/(?<![\\\p{L}\p{N}_*^])_(?!\s)([^*_\n]+)_(?![\p{L}\p{N}_])/gu, "$1")
        .replace(STRUCK_OUT, "$1")
        .replace(/^ {0,3}#{1,6} +/gm, "")
        .replace(/^(?: {0,3}> ?)+/gm, ""),
    ),
  );
  return oneLine(shown.replace(/^-{3,}$/gm, "")) || oneLine(shown);
}

/**
 * The same for lists of chats, which have room for a few words: addresses stand there only by themselves. A card is told
 * by its heading.
 */
export function listedPlainText(text: string, resolveName?: MentionNameResolver): string {
  const line = messagePlainText(text, resolveName) || messagePlainText(cardHeading(text), resolveName);
  return oneLine(line.replace(ADDRESS, " ").replace(/\[ *\]|\( *\)|« *»/g, " ")) || line;
}

/** The quoted words of a message. A quote may end in the middle of bold words. */
export function quotedPlainText(text: string, resolveName?: MentionNameResolver): string {
  const plain = replaceMentionTokens(stripCardBlocks(text), resolveName)
    .replace(/^ *```.*$/gm, "")
    .replace(INLINE_CODE, "$1$2")
    .replace(/!?\[([^\]]*)\]\([^)]*\)/g, "$1");
  return oneLine(plainEmphasis(plainListMarkers(plain)).replace(LONE_SIGN, ""));
}

/** The words without the signs that make them a heading, bold, slanted or struck through. */
export function plainEmphasis(marked: string): string {
  return besidesNames(marked, (text) =>
    text
      .replace(/^ {0,3}#{1,6}\s+/gm, "")
      .replace(/(\*{3}|_{3})([\s\S]+?)\1/g, "$2")
      .replace(/(\*{2}|_{2})([\s\S]+?)\1/g, "$2")
      // As in the message itself, none of "2 * 3 * 4", "(a+b)*c*d", "отель 5*, завтрак, 4*" and "a_b_c" is emphasis.
      .replace(/(?<![\p{L}\p{N})\]])\*(?!\s)([^*]+)\*(?![\p{L}\p{N}([])/gu, "$1")
      .replace(/(?<![\\\p{L}\p{N}^])_([\s\S]+?)_(?![\p{L}\p{N}])/gu, "$1")
      .replace(STRUCK_OUT, "$1"),
  );
}

/** Takes marks away, but not the same signs in addresses and names: other signs stand for them meanwhile. */
function besidesNames(text: string, takeMarks: (text: string) => string): string {
  const shift = (by: number) => (sign: string) => String.fromCharCode(sign.charCodeAt(0) + by);
  const kept = text.replace(MEANT_AS_TYPED, (name) => name.replace(/[*_~]/g, shift(0xe000)));
  return takeMarks(kept).replace(/[\ue02a\ue05f\ue07e]/g, shift(-0xe000));
}

/** Lists as signs that read well in plain text. Numbers stay as written; "1. 1. 1." leaves the counting to the list. */
export function plainListMarkers(text: string): string {
  let counters: { written: string; shown: number }[] = [];
  const lines = text.split(/\r?\n/).map((line) => {
    const match = LIST_LINE.exec(line);
    const width = (match?.[1] ?? "").replaceAll("\t", "    ").length;
    const [, , bullet, box, number = "", label = ""] = match ?? [];
    if (!match || width >= 8 || (bullet && bullet !== "*" && box === undefined)) {
      counters = [];
      return line;
    }
    const level = Math.floor(width / 2);
    const known = counters[level];
    counters = counters.slice(0, level);
    if (bullet && box === undefined) return `• ${label}`;
    if (bullet) return `${box === " " ? "☐" : "☑"} ${label}`;
    const shown = known?.written === number ? known.shown + 1 : Number(number);
    counters[level] = { written: number, shown };
    return `${shown}. ${label}`;
  });
  return lines.join("\n");
}

export function replaceMentionTokens(text: string, resolveName?: MentionNameResolver): string {
  let result = "";
  let position = 0;
  while (position < text.length) {
    MENTION_START.lastIndex = position;
    const start = MENTION_START.exec(text)?.index;
    if (start === undefined) break;
    result += text.slice(position, start);
    position = start;

    const mention = mentionTokenAt(text, position);
    result += mention ? mentionName(mention.entityType, mention.id, resolveName) : text[position];
    position += mention?.token.length ?? 1;
  }
  return result + text.slice(position);
}

function mentionName(entityType: MentionEntityType, id: string, resolveName?: MentionNameResolver): string {
  const isPerson = entityType === "user" || entityType === "agent" || entityType === "role";
  const name = resolveName?.(entityType, id);
  if (name) return isPerson ? `@${name}` : name;
  switch (entityType) {
    case "user":
      return translate("@пользователь");
    case "agent":
      return translate("@агент");
    case "role":
      return translate("@роль");
    case "all":
      return "@all";
    default:
      return mentionEntityLabel(entityType);
  }
}

function decodeHtmlEntities(text: string): string {
  return text.replace(/&(?:#x([\da-f]+)|#(\d+)|([a-z]+));/gi, (entity, hex, decimal, name) => {
    if (name) return NAMED_ENTITIES.get(name.toLowerCase()) ?? entity;
    const code = hex ? Number.parseInt(hex, 16) : Number(decimal);
    return code <= 0x10ffff ? String.fromCodePoint(code) : entity;
  });
}

export function oneLine(text: string): string {
  return text.replace(/\s+/g, " ").trim();
}
