// @vitest-environment jsdom
import { expect, test } from "vitest";
import { ApiError } from "@/shared/lib/http/ApiError";
import { readErrorFields } from "@/shared/lib/http/errors";
import { ToldError } from "@/shared/lib/http/failureText";
import { AccessDeniedError } from "@/shared/lib/session/errors";
import { fuzzRecord } from "@/shared/lib/wire/fuzzRecord";
import type { PersonId } from "@/shared/lib/wire/ids";
import { installedAppUrl, withAppToken } from "./addresses";
import { isValidDomainName, normalizeDomainInput, parseExpiryNoticeDays, readableDomain } from "./domains";
import { isInstallationStopped, isRunningDespiteStatus, stopInfo } from "./installationStates";
import { priceToPay } from "./prices";
import { localizedText, parseCatalogApp, parseInstallation, parseInstallationDetail } from "./records";
import { appsErrorText, isInsufficientFundsError, isSubscriptionError, priceChangedTo } from "./texts";

/**
 * Builds the error as a failed request would leave it. The fields read from the body are spread
 * last, so they win over the ones set here.
 */
const failure = (status: number, body?: unknown, path = "/apps/installed/1") =>
  new ApiError({ status, url: `https://host${path}`, body, ...readErrorFields(body) });
/**
 * A 400 that carries a code. Its data is an empty object unless given, which lets a row test a
 * code that comes without details.
 */
const refusal = (error_code: string, data = {}) => failure(400, { error_code, data });
/**
 * Wraps a 403 in another error, so the code can only be found by looking inside the wrapper.
 */
const denial = (error_code: string) => new AccessDeniedError(failure(403, { error_code }));

// Pairs that differ in one thing show what a text depends on. The plan limit is told with numbers
// only when the data has them. A reason is trimmed, and one that is blank is dropped.
// PRICE_CHANGED counts even when it stands in the data under another code. A 502 without a body
// tells of an unavailable app, while one with an upstream message falls back and doesn't show that
// message.
test.each<[told: string, error: unknown]>([
  [
    "Работают 3 из 3 приложений по плану — остановите другое или повысьте план",
    refusal("SUBSCRIPTION_INSTALLATION_LIMIT", { running_installations: 3, max_running_installations: 3 }),
  ],
  [
    "Работает столько приложений, сколько разрешает план — остановите другое или повысьте план",
    refusal("SUBSCRIPTION_INSTALLATION_LIMIT"),
  ],
  ["Приложение не запустилось: нет места", refusal("DEPLOY_FAILED", { reason: " нет места " })],
  ["Приложение не запустилось", new Error("x", { cause: refusal("DEPLOY_FAILED", { reason: " " }) })],
  ["Цена изменилась", refusal("APP_NOT_FOUND", { was: "PRICE_CHANGED" })],
  ["Недостаточно прав — действие доступно только владельцу", failure(400, "forbidden")],
  ["Делиться приложением могут только владелец и администраторы", refusal("FORBIDDEN")],
  ["Вы не участвуете в этом чате", denial("NOT_A_MEMBER_OF_TARGET")],
  ["Доступ запрещён. У вас нет прав для выполнения этого действия.", denial("ACCESS_DENIED")],
  ["Доступ запрещён. У вас нет прав для выполнения этого действия.", denial("FORBIDDEN")],
  ["Приложение временно недоступно — попробуйте позже", failure(503, undefined, "/apps")],
  ["Приложение временно недоступно — попробуйте позже", failure(502)],
  ["Не вышло", failure(502, { message: "upstream: connect error" }, "/apps")],
  ["Не вышло", refusal("NO_SUCH_THING")],
  ["Файл слишком большой — сервер принимает до 50 МБ", failure(413)],
  ["Не вышло", failure(400, "?")],
  ["Не вышло", new TypeError("Failed to fetch")],
  ["Своими словами", new ToldError("Своими словами")],
])("a failure is told as: %s", (told, error) => {
  // The second argument is the fallback, so a row that expects "Не вышло" says that the error
  // itself had nothing to tell.
  expect(appsErrorText(error, "Не вышло")).toBe(told);
});

test("a refused purchase says what would help", () => {
  expect(priceChangedTo(refusal("PRICE_CHANGED", { price: 1700 }))).toBe(1700);
  // A negative price is no price, so the answer counts as if it named none.
  expect(priceChangedTo(refusal("PRICE_CHANGED", { price: -1 }))).toBeNull();
  const unsubscribed = failure(402, { error_code: "SUBSCRIPTION_REQUIRED" });
  expect([isInsufficientFundsError(unsubscribed), isSubscriptionError(unsubscribed)]).toEqual([false, true]);
  // A bare 402 means a lack of money; the code in the body above is what turns the same status
  // into a matter of subscription.
  expect(isInsufficientFundsError(failure(402))).toBe(true);
});

test("only the client tells an app who has opened it", () => {
  // The client's token, locale and theme come first and the address's own TOKEN, user_id, token[]
  // and theme are dropped, whatever their case or brackets. "b=2" goes as well, since a semicolon
  // joins it to token[]. The empty piece between "&&" vanishes, while "a[]=1", "d" and the hash
  // stay as written.
  const address = "https://app.example/board?a[]=1&TOKEN=x&user_id=1&b=2;token[]=3&theme=red&&d#part";
  expect(withAppToken(address, "t&1", { locale: "ru", theme: "dark" })).toBe(
    "https://app.example/board?token=t%261&locale=ru&theme=dark&a[]=1&d#part",
  );
  // Without a theme from the client, the one in the address stays.
  expect(withAppToken("https://app.example/?theme=red", "t")).toBe("https://app.example/?token=t&theme=red");
  // "%74oken" is "token" once decoded, so an encoded name doesn't get past the filter.
  expect(withAppToken("https://app.example/?%74oken=x", "t")).toBe("https://app.example/?token=t");
});

test("an app is opened over a secure line, save on this machine", () => {
  expect(installedAppUrl({ host: "app.example" }, "/a")).toBe("https://app.example/a");
  expect(installedAppUrl({ host: "localhost:4000" })).toBe("http://localhost:4000");
  expect(installedAppUrl({})).toBeNull();
});

test("what the service says of an installation outweighs the words of its host", () => {
  // The parser may give null, and the empty object then stands in for the installation.
  const isStopped = (wire: object) => isInstallationStopped(parseInstallation({ id: 1, ...wire }) ?? {});
  expect(isStopped({ status: " Stopped " })).toBe(true);
  // An explicit is_stopped of false beats the status, while the line above needs the status alone,
  // trimmed and in any case.
  expect(isStopped({ status: "stopped", is_stopped: false })).toBe(false);
  expect(isRunningDespiteStatus({ status: "stopped", isStopped: false })).toBe(true);
  const stop = { id: "1", isStopped: true, stopReason: "MANUAL" } as const;
  expect(stopInfo(stop)).toEqual({ reason: "MANUAL", stoppedBy: null });
  expect(stopInfo({ ...stop, isStopped: false })).toBeNull();
});

test("nobody pays for what is his own", () => {
  const app = { price: 100, isPurchased: false, author: { id: "u", name: null, avatarUrl: null } };
  // The author is told by comparing ids: "u" is also the id in the app's author field.
  const [author, other] = ["u", "other"] as [PersonId, PersonId];
  expect(priceToPay(app, other)).toBe(100);
  expect(priceToPay(app, author)).toBeNull();
  expect(priceToPay({ ...app, isPurchased: true }, other)).toBeNull();
});

// An empty text is passed over, so the English name is shown. Regional tags count by their
// language, and Russian comes before English whatever the order of the keys. A plain string is
// taken as it is, and null gives an empty string.
test.each([
  [{ ru: "", en: "Menu" }, "Menu"],
  [{ "en-GB": "Menu", "ru-RU": "Меню" }, "Меню"],
  [{ uz: "Taomnoma", de: "Karte" }, "Karte"],
  ["Меню", "Меню"],
  [null, ""],
])("the name %j is shown as %s", (name, shown) => {
  expect(localizedText(name)).toBe(shown);
});

test("a domain is understood however it was pasted", () => {
  // Trimming and lower case come first, then the scheme, everything from the first slash and the
  // final dot are cut off.
  expect(normalizeDomainInput(" HTTPS://Shop.Example./a?b ")).toBe("shop.example");
  const bakery = normalizeDomainInput("https://Пекарня.рф/меню");
  expect([bakery, isValidDomainName(bakery)]).toEqual(["xn--80ajpngj0i.xn--p1ai", true]);
  // The second name decodes to "shop.example", which doesn't lead back to "xn--shop-.example", so
  // it is shown unchanged.
  expect([bakery, "xn--shop-.example"].map(readableDomain)).toEqual(["пекарня.рф", "xn--shop-.example"]);
  // With "@" the URL parser would take "анна" for a user and give a valid host, so such input
  // isn't converted and fails the check.
  expect(["моя пекарня.рф", "анна@пекарня.рф"].map(normalizeDomainInput).some(isValidDomainName)).toBe(false);
  // The refused ones have a single label, a leading hyphen, a label of 64 characters where 63 is
  // the limit, and an empty label.
  const names = ["shop.example", "shop", "-a.example", `${"a".repeat(64)}.example`, "a..example"];
  expect(names.filter(isValidDomainName)).toEqual(["shop.example"]);
  // The first gives 3, 14 and 3, which become [14, 3] without the duplicate. Empty input is a
  // valid empty list, not null. 0 and 366 lie just outside the range, and the last has eleven days
  // where ten are allowed.
  const days = ["3, 14;3", "", "0", "366", "x", "1 2 3 4 5 6 7 8 9 10 11"];
  expect(days.map(parseExpiryNoticeDays)).toEqual([[14, 3], [], null, null, null, null]);
});

test("broken answers never throw", () => {
  const owner = { id: "u", name: "Анна", avatar_url: "/a.png" };
  const image_rebuild = { id: "r", kind: "PUBLISH", state: "FAILED", created_at: 1, deadline_at: 2 };
  const installation = {
    id: "i",
    name: { ru: "Меню" },
    status: "running",
    owner,
    role: "ADMIN",
    image_rebuild,
    digital_users: [
      { id: "b", name: "Бот", capabilities: [{ type: "COMPOSER_ASSISTANT" }], created_date: 5 },
    ],
    health: { state: "UNHEALTHY", since: 7 },
    domains: [{ domain: "a.example", dns_records: [{ name: "a", value: "b" }], expiry_notice_days: [3] }],
  };
  // Only the named fields are compared. The capability is lowered, the missing end of the rebuild
  // becomes null, seconds become milliseconds (7 to 7000), and a DNS record without a type counts
  // as a CNAME.
  expect(parseInstallationDetail(installation)).toMatchObject({
    app: {
      name: "Меню",
      bots: [{ capabilities: ["composer_assistant"] }],
      imageRebuild: { finishedAt: null },
    },
    health: { since: 7000 },
    domains: [{ dnsRecords: [{ type: "CNAME" }] }],
  });
  fuzzRecord(installation, parseInstallationDetail);
  fuzzRecord({ id: "a", name: "Меню", author: owner, versions: [{ id: 1, name: "1.0" }] }, parseCatalogApp);
});
