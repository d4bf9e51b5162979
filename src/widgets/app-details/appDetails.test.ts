/*
 * Checks the text and form helpers of the app details as tables of input and expected result.
 * Times are counted from one fixed moment, which is handed to the helpers that compare with the
 * clock, so the outcome doesn't hang on the day of the run. Domains and share links are given in
 * their wire form and parsed first, so the field names of the wire are covered too.
 */
import { expect, test } from "vitest";
import { parseAppDomain, parseAppShareLink } from "@/entities/apps/records";
import { PRODUCT_DOMAIN } from "@/shared/config/deployment";
import { healthLook, installationStatusText, shortenId } from "./detailTexts";
import { type DomainForm, type DomainFormKind, readDomainForm } from "./domainForm";
import { domainState } from "./domainTexts";
import { shareLinkSubtitle, shareTargetLabel } from "./shareLinkTexts";

/**
 * Months count from zero, so this is 12 February 2026. At 09:00 UTC it is the 12th everywhere from
 * UTC-9 to UTC+14.
 */
const NOW = Date.UTC(2026, 1, 12, 9);

// Half a minute without health still reads as starting, two minutes don't. With no known beginning
// the text has to end without a date.
test.each([
  [{ state: "HEALTHY", since: null }, "ok", /^Работает$/],
  [{ state: "UNHEALTHY", since: NOW - 30_000 }, "muted", /^Запускается$/],
  [{ state: "UNHEALTHY", since: NOW - 120_000 }, "warning", /^Не отвечает с 12 февр/],
  [{ state: "UNHEALTHY", since: null }, "warning", /^Не отвечает$/],
] as const)("the health %o reads as %s: %s", (health, tone, text) => {
  expect(healthLook(health, NOW)).toEqual({ tone, text: expect.stringMatching(text) });
});

// The third one is called running although its status says stopped. " Exited" is recognised only
// after trimming and lowercasing, while "paused" is no known word and comes back as it is.
test.each([
  [{ status: "paused", isStopped: true }, "stopped", "paused"],
  [{ status: " Exited" }, "stopped", "Остановлено"],
  [{ status: "stopped", isStopped: false }, "running", "Запущено"],
  [{ status: "running" }, "troubled", "В приложении неполадки"],
  [{}, "pending", "Неизвестно"],
] as const)("the state of an installation %o that is %s is called %s", (app, status, text) => {
  expect(installationStatusText({ id: "i", ...app }, status)).toBe(text);
});

// The id has 36 characters, more than the 22 that are shown whole, so its first 8 and last 6
// remain.
test("long ids show both ends", () => {
  expect(shortenId("3f9c21ab-0000-4000-8000-0000009d04e7")).toBe("3f9c21ab…9d04e7");
});

/**
 * Each row lays its own fields over this form. The typed "3, 14" is expected back as [14, 3], the
 * larger number first.
 */
const FORM = { name: "", isOwnCertificate: false, certificate: "", key: "", notices: "3, 14" };
/**
 * The blanks and the line break are there to be trimmed away, as PEM shows.
 */
const OWN = { isOwnCertificate: true, certificate: " PEM ", key: "KEY\n" };
const PEM = { certificate: "PEM", certificate_key: "KEY" };
const domain = "shop.example.org";

// A null body means that the form isn't ready to be sent: a key of one blank counts as none, and
// "0" is no valid reminder. A platform name is sent bare even when a certificate is filled in.
test.each<[string, DomainFormKind, Partial<DomainForm>, object | null]>([
  ["no domain", "attach", { name: "shop" }, null],
  [
    "a pasted address",
    "attach",
    { name: "HTTPS://Shop.example.org/x" },
    { domain, certificate_auto_issue: true },
  ],
  [
    "a name of the platform",
    "attach",
    { name: `shop.${PRODUCT_DOMAIN}`, ...OWN },
    { domain: `shop.${PRODUCT_DOMAIN}` },
  ],
  ["a certificate without its key", "attach", { name: domain, ...OWN, key: " " }, null],
  [
    "a certificate of one's own",
    "attach",
    { name: domain, ...OWN },
    { domain, certificate_auto_issue: false, ...PEM, expiry_notice_days: [14, 3] },
  ],
  ["the next certificate", "certificate", { name: domain, ...OWN }, { domain, ...PEM }],
  ["other reminders", "notices", { name: domain, notices: "0" }, null],
])("%s is sent as the service takes it", (_, kind, form, body) => {
  const operation = readDomainForm(kind, { ...FORM, ...form });
  expect(operation && "body" in operation ? operation.body : operation).toEqual(body);
});

// The payment is mentioned only when there is an activation time, which the third row lacks. The
// certificate in the last row ended one millisecond before NOW.
test.each([
  [{ certificate_auto_issue: true, issue_state: "DNS_NOT_CONFIGURED" }, true, /не указывает/],
  [
    { certificate_auto_issue: true, issue_state: "ACTIVE", activated_at: NOW },
    false,
    /^Работает, оплачивается с 12/,
  ],
  [{ certificate_auto_issue: true }, false, /^Работает$/],
  [{ certificate_expires_at: NOW - 1 }, true, /истёк 12/],
])("a domain %o waits for its owner: %s", (sent, isWaiting, text) => {
  const domain = parseAppDomain({ domain: "shop.example.org", ...sent });
  expect(domain && domainState(domain, NOW)).toEqual({ isWaiting, text: expect.stringMatching(text) });
});

// The overview has one team and no chats, so the other targets fall back to a word for their kind.
test.each([
  [{ kind: "STREAM_THREAD", id: "t", stream_id: "s" }, "Чат в команде «Пекарня»"],
  [{ kind: "STREAM_THREAD", id: "t", stream_id: "other" }, "Чат команды"],
  [{ kind: "PERSONAL_CHAT", id: "gone" }, "Личный чат"],
  [{ kind: "GROUP_CHAT", id: "gone" }, "Чат"],
])("a link made for %o is called %s", (target, label) => {
  const streams = [{ id: "s", title: "Пекарня" }] as never;
  const link = parseAppShareLink({
    id: "l",
    key: "menu-for-the-team-2026",
    target,
    accepted_count: 2,
    created_user_id: "olga",
  });
  const overview = { streams, chats: [], users: [{ id: "olga", name: "Ольга" }] as never };
  expect(link && shareTargetLabel(link, overview)).toBe(label);
  // Olga made the link, so she sees the count alone; another viewer also sees her name.
  expect(link && shareLinkSubtitle(link, overview, "olga")).toBe("Приняли: 2");
  expect(link && shareLinkSubtitle(link, overview, "me")).toBe("Приняли: 2 · Ссылка от Ольга");
});
