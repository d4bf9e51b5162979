// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import {
  accessTokenFor,
  answer,
  holdTime,
  openTab,
  passTime,
  serveSession,
  silence,
  whileStorageLags,
} from "./testTabs";

type Tab = Awaited<ReturnType<typeof openTab>>;

let tab: Tab;

beforeEach(async () => {
  holdTime();
  tab = await openTab();
  await settled(tab.saveRefreshToken("r1"));
});

afterEach(() => {
  vi.useRealTimers();
});

/** The value or the error, once enough time has passed for either. */
async function settled<T>(promise: Promise<T>, ms = 1000): Promise<unknown> {
  const outcome = promise.catch((error: unknown) => error);
  await passTime(ms);
  return outcome;
}

test("two tabs that find the token expired send one renewal and share its result", async () => {
  const service = serveSession();
  const other = await openTab();
  const both = Promise.all([tab.refreshAccessToken(), other.refreshAccessToken()]);
  await passTime(2000);
  const [first, second] = await both;
  expect(service.sent).toEqual(["r1"]);
  expect(second.access).toBe(first.access);
  expect(await settled(other.readRefreshToken())).toBe("r2");
});

test("a tab that does not see another's renewal yet renews once more, with the new refresh token", async () => {
  const service = serveSession();
  const other = await openTab();
  await whileStorageLags(() => settled(other.refreshAccessToken()));
  expect(await settled(tab.refreshAccessToken())).toMatchObject({ refresh: "r3" });
  expect(service.sent).toEqual(["r1", "r2"]);
});

describe("a bad line never ends the session", () => {
  test("a second request goes out beside one that hangs", async () => {
    const service = serveSession();
    service.onTheWay = (attempt, signal) => (attempt === 1 ? silence(signal) : undefined);
    const renewal = tab.refreshAccessToken();
    await passTime(14_900);
    expect(service.sent).toHaveLength(1);
    await passTime(1000);
    expect((await renewal).refresh).toBe("r2");
    expect(service.sent).toHaveLength(2);
  });

  test.each([
    ["nobody answers", () => silence(), "RefreshTimeoutError"],
    ["the service is down", () => answer(503), "ApiError"],
    ["a hotel's sign-in page answers", () => new Response("<html>"), "TypeError"],
    ["the line is cut", () => Promise.reject(new TypeError("Failed to fetch")), "TypeError"],
  ])("%s", async (_, onTheWay, name) => {
    const service = serveSession();
    service.onTheWay = onTheWay;
    expect(await settled(tab.refreshAccessToken(), 61_000)).toMatchObject({ name });
    expect(await settled(tab.readRefreshToken())).toBe("r1");

    service.onTheWay = () => undefined;
    await passTime(5000);
    expect(await settled(tab.refreshAccessToken())).toMatchObject({ refresh: "r2" });
  });

  test("offline, nothing is sent, and the first call afterwards renews", async () => {
    const service = serveSession();
    const line = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
    expect(await settled(tab.refreshAccessToken())).toMatchObject({ name: "RefreshOfflineError" });
    expect(service.sent).toEqual([]);
    line.mockReturnValue(true);
    expect(await settled(tab.refreshAccessToken())).toMatchObject({ refresh: "r2" });
  });

  test("a failure is not repeated by every caller for a while", async () => {
    const service = serveSession();
    service.onTheWay = () => answer(400);
    const failure = await settled(tab.refreshAccessToken());
    expect(await settled(tab.refreshAccessToken())).toBe(failure);
    expect(service.sent).toHaveLength(1);
  });
});

describe("a refused refresh token", () => {
  test("ends the session", async () => {
    serveSession().refreshToken = "revoked";
    expect(await settled(tab.refreshAccessToken())).toMatchObject({
      name: "AuthExpiredError",
      message: "Refresh token истёк",
    });
  });

  test("ends it too while the clock still calls the refused access token good", async () => {
    serveSession().refreshToken = "revoked";
    const { access, access_expires_at } = accessTokenFor("u1");
    tab.writeAccessToken(access, access_expires_at);
    const renewal = tab.refreshAccessToken({ rejectedAccess: access });
    expect(await settled(renewal)).toMatchObject({ name: "AuthExpiredError" });
  });

  test("is forgiven when another tab has stored a newer one meanwhile", async () => {
    const service = serveSession();
    service.refreshToken = "r5";
    service.onTheWay = (attempt) => {
      if (attempt === 1) void tab.saveRefreshToken("r5");
      return undefined;
    };
    expect(await settled(tab.refreshAccessToken())).toMatchObject({ refresh: "r6" });
    expect(service.sent).toEqual(["r1", "r5"]);
  });

  test("loses to another request that was still running and succeeds", async () => {
    const service = serveSession();
    const tokens = { ...accessTokenFor("u1"), refresh: "r2" };
    service.onTheWay = async (attempt) => {
      if (attempt === 2) return answer(401);
      await new Promise((resolve) => setTimeout(resolve, 20_000));
      return answer(200, { data: tokens });
    };
    expect(await settled(tab.refreshAccessToken(), 21_000)).toMatchObject({ access: tokens.access });
  });
});

test.each([
  ["a sign-out", (other: Tab) => other.clearTokens(), null],
  ["a new sign-in", (other: Tab) => other.saveRefreshToken("someone else's"), "someone else's"],
])("a renewal that returns after %s changes nothing", async (_, change, left) => {
  serveSession();
  const renewal = tab.refreshAccessToken().catch(() => null);
  await passTime(100);
  await settled(change(await openTab()));
  await renewal;
  expect(await settled(tab.readRefreshToken())).toBe(left);
  expect(tab.readAccessToken()).toBeNull();
});

test("a renewed token that cannot be stored is used until the page is left", async () => {
  const service = serveSession();
  vi.spyOn(console, "error").mockImplementation(() => {});
  const put = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  const first = await settled(tab.refreshAccessToken());
  expect(first).toMatchObject({ refresh: "r2" });
  put.mockRestore();
  tab.clearAccessToken();
  expect(await settled(tab.refreshAccessToken())).toMatchObject({ refresh: "r3" });
  expect(service.sent).toEqual(["r1", "r2"]);
});

test("a full storage costs one renewal, not one for each call", async () => {
  const service = serveSession();
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  vi.spyOn(console, "warn").mockImplementation(() => {});
  for (let call = 0; call < 3; call++) await settled(tab.requestWithAuthSession(async () => "done"));
  expect(service.sent).toHaveLength(1);
  tab.clearAccessToken();
  expect(tab.readAccessToken()).toBeNull();
});

test("a clock that is a day ahead costs one renewal, not one for each call", async () => {
  const service = serveSession();
  const issuedEarlier = accessTokenFor("u1", -86_400_000);
  service.onTheWay = () => answer(200, { data: { ...issuedEarlier, refresh: "r2" } });
  const stop = tab.startAccessRefreshScheduler();
  for (let call = 0; call < 3; call++) await settled(tab.requestWithAuthSession(async () => "done"));
  await passTime(60_000);
  stop();
  expect(service.sent).toHaveLength(1);
});

test("the scheduler renews a minute before the end and then again", async () => {
  const service = serveSession();
  const { access, access_expires_at } = accessTokenFor("u1", 120_000);
  tab.writeAccessToken(access, access_expires_at);
  const stop = tab.startAccessRefreshScheduler();
  await passTime(58_000);
  expect(service.sent).toHaveLength(0);
  await passTime(4000);
  expect(service.sent).toHaveLength(1);
  await passTime(841_000);
  expect(service.sent).toHaveLength(2);
  stop();
});

test("a call that is refused runs once more with a new token", async () => {
  serveSession();
  const { ApiError } = await import("../http/ApiError");
  const { access, access_expires_at } = accessTokenFor("u1");
  tab.writeAccessToken(access, access_expires_at);
  const unauthorized = new ApiError({ status: 401, url: "/user" });
  const request = vi.fn(async (token?: string) => {
    if (token === access) throw unauthorized;
    return "done";
  });
  expect(await settled(tab.requestWithAuthSession(request))).toBe("done");

  request.mockRejectedValue(unauthorized);
  expect(await settled(tab.requestWithAuthSession(request))).toBe(unauthorized);
  expect(
    await settled(tab.requestWithAuthSession(request, { on401AfterRefresh: "auth-expired" })),
  ).toMatchObject({
    name: "AuthExpiredError",
  });
});
