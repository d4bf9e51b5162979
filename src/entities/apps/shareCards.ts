/*
 * Turns apps into chat messages and back. A builder writes a headline in the sender's language
 * and, below it, a fenced block of JSON; a parser finds the block, checks its fields and gives
 * back the card with the rest of the text as the comment. Links in a block count only if they lead
 * to the product's own pages. Builders and parsers must agree on the block's name, the field names
 * and version 1, so a change to one side needs the other.
 */
import { cachedByText } from "@/entities/messages/cachedByText";
import { extractCardBlock } from "@/entities/messages/cardBlocks";
import { getShareOrigin, parseProductUrl } from "@/shared/config/shareOrigin";
import { translate } from "@/shared/lib/i18n/translate";
import { marketAppPath, sharedAppPath } from "@/shared/lib/routes/paths";
import { asNonBlankText, asText } from "@/shared/lib/wire/fields";
import { parseJson } from "@/shared/lib/wire/parseJson";
import { id, kind, type Parsed, record, whole } from "@/shared/lib/wire/record";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { isShareKey } from "./records";

const MAX_CACHED = 200;
const words = kind(asNonBlankText);

const appShareUrl = (key: string) => getShareOrigin() + sharedAppPath(key);
const marketAppUrl = (appGlobalId: string) => getShareOrigin() + marketAppPath(appGlobalId);

function shareKeyOf(link: string): string | null {
  // The pattern takes the whole path, so a place below the key fails. A query or fragment isn't
  // part of the path, hence the second test on the raw link.
  const [, key = ""] = /^\/apps\/share\/([^/]+)$/.exec(parseProductUrl(link)?.pathname ?? "") ?? [];
  return isShareKey(key) && !/[?#]/.test(link) ? key : null;
}

/** The app whose page in the market a link leads to. */
export function parseMarketAppUrl(link: string): string | null {
  // Empty segments are dropped, so a slash at the end does no harm.
  const segments = parseProductUrl(link)?.pathname.split("/").filter(Boolean) ?? [];
  if (segments.length !== 2 || segments[0] !== "market") return null;
  try {
    const appGlobalId = decodeURIComponent(segments[1] ?? "");
    // Checked after decoding: "a%2Fb" is one segment in the path but holds a slash once decoded.
    return appGlobalId.includes("/") ? null : normalizeWireId(appGlobalId);
  } catch {
    // `decodeURIComponent` throws on a broken escape such as "%zz".
    return null;
  }
}

/** An installed app that somebody shares with the people of a chat. */
export type AppShareCardTag = Parsed<typeof parseAppShareTag>;
/**
 * The key isn't a field of the block: it is taken out of the link, and without a valid one there
 * is no card.
 */
const parseAppShareTag = record({
  key: whole(({ v, url }) => (v === 1 && shareKeyOf(asText(url) ?? "")) || undefined),
  name: words("name"),
  description: words("description").orNull,
  appGlobalId: id("app_global_id").orNull,
});

/** An app of the market that somebody recommends. */
export type MarketCardTag = Parsed<typeof parseMarketTag>;
const parseMarketTag = record({
  appGlobalId: whole(({ v, url, app_global_id }) => {
    // Both ids are normalized, so spelling alone doesn't part them. Two nulls would be equal as
    // well, which is why the return also asks for an id.
    const appGlobalId = normalizeWireId(app_global_id);
    // The card must lead where it says.
    const isTrue = v === 1 && appGlobalId === parseMarketAppUrl(asText(url) ?? "");
    return (isTrue && appGlobalId) || undefined;
  }),
  name: words("name"),
  description: words("description").orNull,
  author: words("author").orNull,
});

/** Stand above a card, for clients that don't know it. */
const HEADLINES = {
  app: "Приложение «{{name}}»",
  "market-card": "Приложение «{{name}}» в маркетплейсе",
};
/** The sender may write in another language than the reader, whose dictionary only has his own. */
const OTHER_HEADLINES = {
  app: ["The app “{{name}}”", "«{{name}}» ilovasi"],
  "market-card": ["The app “{{name}}” in the marketplace", "Marketpleysdagi «{{name}}» ilovasi"],
};
/**
 * The keys are also what follows "qlo-" in the fence. A new kind needs its lines in both tables.
 */
type AppBlock = keyof typeof HEADLINES;

interface FoundCard<Tag> {
  tag: Tag;
  /** What the sender has written beside the card. */
  comment: string;
}

function cardParser<Tag extends { name: string }>(block: AppBlock, parseTag: (value: unknown) => Tag | null) {
  // Each parser has its own cache, as the same text may give a card to one and null to the other.
  const read = cachedByText(MAX_CACHED, (text): FoundCard<Tag> | null => {
    // Line ends are unified first, because the headlines are compared up to a bare "\n".
    const found = extractCardBlock(text.replace(/\r\n?/g, "\n"), block);
    const tag = found && parseTag(parseJson(found.payloadRaw));
    return tag && { tag, comment: withoutHeadline(found.visibleText, block, tag.name) };
  });
  // Ordinary messages are turned away here, without parsing and without taking up the cache.
  return (text: string) => (text.includes(`\`\`\`qlo-${block}`) ? read(text) : null);
}

function withoutHeadline(text: string, block: AppBlock, name: string): string {
  // The name goes in through a function, since a plain replacement string would give "$&" in a
  // name a special meaning.
  const headlines = [HEADLINES[block], ...OTHER_HEADLINES[block]].map((line) =>
    line.replace("{{name}}", () => name),
  );
  // The added line breaks make it match a whole line, also when the headline is all there is.
  // «Меню» followed by more words on the same line isn't cut in half.
  const own = headlines.find((headline) => `${text}\n`.startsWith(`${headline}\n`));
  return own === undefined ? text : text.slice(own.length).trim();
}

export const parseAppShareCard = cardParser("app", parseAppShareTag);
export const parseMarketCard = cardParser("market-card", parseMarketTag);

interface CardWords {
  name: string;
  description?: string | null;
}

/**
 * `JSON.stringify` drops undefined fields and escapes line breaks, so the payload is a single line
 * with only what is known.
 */
const buildCardText = (block: AppBlock, fields: { name: string; [field: string]: unknown }) =>
  `${translate(HEADLINES[block], { name: fields.name })}\n\n\`\`\`qlo-${block}\n${JSON.stringify(fields)}\n\`\`\``;

/**
 * Blank text becomes undefined, and so its field vanishes from the block.
 */
const filled = (text: string | null | undefined) => text?.trim() || undefined;

export const buildAppShareCardText = ({
  name,
  key,
  description,
  appGlobalId,
}: CardWords & { key: string; appGlobalId?: string | null }) =>
  buildCardText("app", {
    app_global_id: filled(appGlobalId),
    description: filled(description),
    name,
    url: appShareUrl(key),
    v: 1,
  });

/**
 * The field and the address come from the same id, as `parseMarketTag` refuses a card where they
 * differ.
 */
export const buildMarketCardText = ({
  name,
  appGlobalId,
  description,
  author,
}: CardWords & { appGlobalId: string; author?: string | null }) =>
  buildCardText("market-card", {
    app_global_id: appGlobalId,
    author: filled(author),
    description: filled(description),
    name,
    url: marketAppUrl(appGlobalId),
    v: 1,
  });
