/*
 * Checks that cards survive the way from the builders to the parsers, and that forged or damaged
 * ones stay plain text. Valid cards come from the real builders; refused ones are mostly put
 * together by `block`, which can write what the builders never would.
 */
import { expect, test } from "vitest";
import { PRODUCT_DOMAIN } from "@/shared/config/deployment";
import { LANGUAGES, type LanguageCode } from "@/shared/lib/i18n/languages";
import { i18n, loadLanguageBundle } from "@/shared/lib/i18n/translate";
import {
  buildAppShareCardText,
  buildMarketCardText,
  parseAppShareCard,
  parseMarketAppUrl,
  parseMarketCard,
} from "./shareCards";

/**
 * 20 characters, within the 16 to 64 that a key may have.
 */
const KEY = "menu-of-the-day-2026";
const APP = "7f0c9a52-6c1b-4b41-9f6e-0d5f7a3c2b11";
const site = `https://${PRODUCT_DOMAIN}`;
/**
 * `fields` are spread last, so a test can replace the version or the name. An empty `end` leaves
 * the block open.
 */
const block = (kind: string, fields: object, end = "\n```") =>
  `\`\`\`qlo-${kind}\n${JSON.stringify({ v: 1, name: "Меню", ...fields })}${end}`;

// The headline goes only where it opens the text. After "Берём?" it counts as the sender's words
// and stays, while the last case, with the card first and Windows line ends, loses it.
test("what one client sends, another one shows, without the line for clients that know no cards", () => {
  const shared = buildAppShareCardText({ name: "Меню", key: KEY, description: " " });
  expect(parseAppShareCard(shared)).toEqual({
    tag: { key: KEY, name: "Меню", description: null, appGlobalId: null },
    comment: "",
  });
  const offered = buildMarketCardText({ name: "Меню", appGlobalId: APP, author: "Кира" });
  expect(parseMarketCard(`Берём?\n${offered}\nЯ за`)).toEqual({
    tag: { appGlobalId: APP, name: "Меню", description: null, author: "Кира" },
    comment: "Берём?\nПриложение «Меню» в маркетплейсе\nЯ за",
  });
  expect(parseMarketCard(`${offered.replaceAll("\n", "\r\n")}\r\nЯ за`)?.comment).toBe("Я за");
});

test.each(Object.keys(LANGUAGES) as LanguageCode[])("a headline in %s isn't shown", async (code) => {
  // The bundle must be there before the switch, which isn't awaited. The language returns to
  // Russian before parsing, so that the reader's differs from the writer's.
  await loadLanguageBundle(code);
  i18n.changeLanguage(code);
  const shared = buildAppShareCardText({ name: "Меню", key: KEY });
  const offered = buildMarketCardText({ name: "Меню", appGlobalId: APP });
  i18n.changeLanguage("ru");
  expect([parseAppShareCard(shared)?.comment, parseMarketCard(offered)?.comment]).toEqual(["", ""]);
});

// Each address departs in one way from the form that is accepted. The short key, for instance, has
// 14 characters where 16 are the least.
test.each([
  ["another site", `https://example.com/apps/share/${KEY}`],
  ["a site that only ends alike", `https://not${PRODUCT_DOMAIN}/apps/share/${KEY}`],
  ["no encryption", `http://${PRODUCT_DOMAIN}/apps/share/${KEY}`],
  ["a port", `${site}:8443/apps/share/${KEY}`],
  ["a name before the host", `https://me@${PRODUCT_DOMAIN}/apps/share/${KEY}`],
  ["a query", `${site}/apps/share/${KEY}?next=1`],
  ["a short key", `${site}/apps/share/menu-of-the-da`],
  ["a place below", `${site}/apps/share/${KEY}/more`],
])("an app can't be shared by a link with %s", (_, url) => {
  expect(parseAppShareCard(block("app", { url }))).toBeNull();
});

test("a card leads to the app that it names", () => {
  const card = (app_global_id: string, url: string) =>
    parseMarketCard(block("market-card", { app_global_id, url }))?.tag.appGlobalId;
  // Unlike a share link, a link into the market may carry a query and a fragment.
  expect(card(APP, `https://ru.${PRODUCT_DOMAIN}/market/${APP}?from=chat#top`)).toBe(APP);
  // Only the first 7 is replaced, which makes the address name another app than the field does.
  expect(card(APP, `${site}/market/${APP.replace("7", "8")}`)).toBeUndefined();
  // The encoded slash would smuggle a second segment into the id; the next address has three
  // segments outright.
  expect(parseMarketAppUrl(`${site}/market/a%2Fb`)).toBeNull();
  expect(parseMarketAppUrl(`${site}/market/transfers/${APP}`)).toBeNull();
});

// "qlo-application" begins with "qlo-app" and so passes the parser's quick look for the fence; the
// exact kind has to be told apart after that.
test.each([
  ["of a later version", block("app", { v: 2, url: `${site}/apps/share/${KEY}` })],
  ["without an end", block("app", { url: `${site}/apps/share/${KEY}` }, "")],
  ["of another kind", block("application", { url: `${site}/apps/share/${KEY}` })],
])("a block %s stays text", (_, text) => {
  expect(parseAppShareCard(text)).toBeNull();
});
