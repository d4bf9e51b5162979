// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { accessTokenFor, answer, holdTime, openTab, passTime, silence } from "./testTabs";

type Tab = Awaited<ReturnType<typeof openTab>>;

let tab: Tab;
let access: string;
/**
 * Requests for tokens so far. It also numbers the tokens that are issued, so a test can tell which
 * load a call's token came from.
 */
let loads: number;
/** Bearer tokens that calls to the workspace came with. */
let used: string[];
/**
 * Tests swap this and answerCall to bring trouble; the stubbed fetch looks them up at each
 * request, so a change in the middle of a test takes effect at once.
 */
let answerTokens: (signal?: AbortSignal | null) => Response | Promise<Response>;
let answerCall: (token: string) => Response;

/** "w1", "w2" … are tokens of the workspace. */
const issueTokens = () => answer(200, { data: { tokens: [{ team_id: 7, token: `w${loads}` }] } });

/**
 * The tab itself is the provider here, so withTeamToken runs against the real token functions and
 * only fetch is replaced.
 */
async function openSignedInTab() {
  tab = await openTab();
  tab.setCurrentContour("legacy");
  tab.configureWithTeamToken(tab);
  const tokens = accessTokenFor("u1");
  access = tokens.access;
  tab.writeAccessToken(access, tokens.access_expires_at);
}

/** On local pages all workspaces share one address. */
async function giveWorkspaceItsServer() {
  vi.stubGlobal("location", {
    hostname: "a-team-b.quillo.example",
    origin: "https://a-team-b.quillo.example",
  });
  // Location and address are in place before the new tab opens, so code that reads them while it
  // starts finds them. The tab from beforeEach is replaced, and so is its access token.
  localStorage.setItem("teamServers", JSON.stringify({ 7: "seven.example" }));
  await openSignedInTab();
}

beforeEach(async () => {
  holdTime();
  await openSignedInTab();
  loads = 0;
  used = [];
  answerTokens = issueTokens;
  answerCall = () => answer(200, "done");
  // The platform's own timeouts don't follow the held clock.
  vi.spyOn(AbortSignal, "timeout").mockImplementation((ms) => {
    const controller = new AbortController();
    setTimeout(() => controller.abort(new DOMException("timed out", "TimeoutError")), ms);
    return controller.signal;
  });
  vi.stubGlobal("fetch", async (url: string, { headers, signal }: RequestInit) => {
    // Cuts off "Bearer ", which is seven characters long.
    const token = new Headers(headers).get("Authorization")?.slice(7) ?? "";
    if (url.endsWith("/teams/tokens")) {
      // Counted before the answer is made, so the first token is w1.
      loads++;
      return answerTokens(signal);
    }
    used.push(token);
    return answerCall(token);
  });
});

afterEach(() => {
  vi.useRealTimers();
});

/**
 * Gives a failure back as a value. The error may come while time is being passed, when nobody
 * awaits the result yet, and would count as an unhandled rejection.
 */
async function call(signal?: AbortSignal, ms = 2000, teamId = "7"): Promise<unknown> {
  const { apiRequest } = await import("../http/apiRequest");
  const result = tab
    .withTeamToken(
      teamId,
      (token, linked) =>
        apiRequest("/w/threads", { headers: { Authorization: `Bearer ${token}` }, signal: linked }),
      { signal },
    )
    .catch((error: unknown) => error);
  // Must come before the result is awaited: with the clock held, a call that waits for a timer
  // would never end.
  await passTime(ms);
  return result;
}

test("the first calls of a page load its tokens together, later ones not at all", async () => {
  expect(await Promise.all([call(), call(), call()])).toEqual(["done", "done", "done"]);
  const loadsAtStart = loads;
  expect(await call()).toBe("done");
  expect(loads).toBe(loadsAtStart);
  // Compared with the token of the last load instead of w1, so the test leaves open how many loads
  // a start takes, but not that all calls carry the same token.
  expect(new Set(used)).toEqual(new Set([`w${loads}`]));
});

test("the tokens that a start has asked for ahead serve its first calls", async () => {
  tab.loadTeamTokensAhead();
  expect(await Promise.all([call(), call()])).toEqual(["done", "done"]);
  expect([loads, used]).toEqual([1, ["w1", "w1"]]);
});

test("refused tokens of a workspace with its own server give way to the access token, also for the next calls", async () => {
  await giveWorkspaceItsServer();
  answerCall = (token) => answer(token === access ? 200 : 401, "done");
  expect(await call()).toBe("done");
  // The first token, two renewed ones and then the access token, which is the one accepted. The
  // second call skips the first three steps, so the list goes on with the access token alone.
  expect(used).toHaveLength(4);
  expect(await call()).toBe("done");
  expect(used.slice(3)).toEqual([access, access]);
});

// In these tests workspaces share one address, where the access token might open another
// workspace. The call must therefore fail without sending anything, and work again once tokens
// arrive.
test.each([
  ["was closed to the user", () => answer(200, { data: { tokens: [{ team_id: 8, token: "other" }] } })],
  ["has no token for a moment", () => answer(503)],
  ["has lost the way to its tokens", () => answer(404)],
  ["gets an empty list", () => answer(200, { data: { tokens: [] } })],
  ["waits too long for its token", silence],
])("a workspace that %s is never asked for another one's data", async (_, trouble) => {
  answerTokens = trouble;
  // The 16 s have to outlast the wait for tokens, or the silent case would never settle.
  expect(await call(undefined, 16_000)).toHaveProperty("message");
  expect(used).toEqual([]);
  answerTokens = issueTokens;
  expect(await call()).toBe("done");
  expect(used).toEqual([`w${loads}`]);
});

test("nor is one that refuses its tokens", async () => {
  answerCall = (token) => answer(token === access ? 200 : 401, "done");
  // After two renewals the caller gets the refusal itself, as there is no other token to try.
  expect(await call()).toMatchObject({ status: 401 });
  expect(used).not.toContain(access);
});

describe.each([
  ["fails", () => answer(503)],
  ["is nowhere", () => answer(404)],
  ["has none", () => answer(200, { data: { tokens: [] } })],
])("while the service of the tokens %s", (_, trouble) => {
  test.each([false, true])(
    "one that is still good serves on (with a server of its own: %s)",
    async (isOwn) => {
      if (isOwn) await giveWorkspaceItsServer();
      // Gets w1 while the service still answers; from then on each call has to make do with it.
      await tab.fetchTeamToken("7");
      answerTokens = trouble;
      expect([await call(), await call()]).toEqual(["done", "done"]);
      expect(used).toEqual(["w1", "w1"]);
    },
  );

  test("a call without one waits as for a network, and so does the socket", async () => {
    answerTokens = trouble;
    const { NoAnswerError } = await import("../http/answer");
    // The error has to look like a lost connection and not like a refusal, since the tokens may
    // come back. The second half checks the same for the token query: a positive interval means
    // that it asks again by itself.
    expect(await call()).toBeInstanceOf(NoAnswerError);
    const token = tab.fetchTeamTokenWithFallback("7").catch((error: unknown) => error);
    await passTime(100);
    const { transientErrorRefetchInterval } = await import("./queryPolicies");
    const state = { status: "error", error: await token, data: undefined };
    expect(transientErrorRefetchInterval({ state })).toBeGreaterThan(0);
  });
});

test("with a server of its own, tokens that take too long cost one call with the access token", async () => {
  await giveWorkspaceItsServer();
  answerTokens = silence;
  // A timeout is a passing trouble, so the access token stands in for this call only. Unlike after
  // a refusal, the workspace is not remembered, and the next call asks for its tokens again.
  expect(await call(undefined, 16_000)).toBe("done");
  expect(used).toEqual([access]);
  answerTokens = issueTokens;
  await call();
  expect(used[1]).toMatch(/^w/);
});

test("with a clock that is a day ahead the workspace's token is not loaded again for each call", async () => {
  // 86,400,000 ms are one day. To this tab a token just issued looks long expired, and if that
  // alone led to a renewal, each call would load once more.
  const { access: token, access_expires_at: expires_at } = accessTokenFor("u1", -86_400_000);
  answerTokens = () => answer(200, { data: { tokens: [{ team_id: 7, token, expires_at }] } });
  await call();
  const loadsAtStart = loads;
  await call();
  expect([loads, used]).toEqual([loadsAtStart, [token, token]]);
});

test("a refusal of rights arrives with its code", async () => {
  answerCall = () => answer(403, { error_code: "ACCESS_DENIED" });
  // Only a 401 leads to a renewal; a 403 goes straight to the caller, wrapped in its own error
  // class.
  expect(await call()).toMatchObject({ name: "AccessDeniedError", status: 403, errorCode: "ACCESS_DENIED" });
});

test("where workspaces have no tokens, the access token serves at once", async () => {
  tab.setCurrentContour("ru-prod");
  expect(await call()).toBe("done");
  expect(used).toEqual([access]);
  expect(loads).toBe(0);
});

test("a service that has no workspaces at all takes the access token", async () => {
  answerTokens = () => answer(404);
  // The same 404 makes a call to workspace 7 fail at the shared address. For "default" the access
  // token may stand in.
  expect(await call(undefined, 2000, "default")).toBe("done");
  expect(used).toEqual([access]);
});

test("a caller who leaves does not take the tokens from the others", async () => {
  answerTokens = async () => {
    await new Promise((resolve) => setTimeout(resolve, 1000));
    return issueTokens();
  };
  const leaving = new AbortController();
  const results = Promise.all([call(leaving.signal, 3000), call(undefined, 3000)]);
  // Fires halfway through the load of 1000 ms. Leaving ends only the caller's own wait, while the
  // load goes on for the other one.
  setTimeout(() => leaving.abort(), 500);
  expect(await results).toEqual([expect.objectContaining({ name: "AbortError" }), "done"]);
});

test("tokens that arrive after a sign-out are not kept", async () => {
  answerTokens = async () => {
    await new Promise((resolve) => setTimeout(resolve, 1000));
    return issueTokens();
  };
  const load = tab.fetchTeamToken("7").catch(() => null);
  await passTime(500);
  // Without an id it drops the tokens of all workspaces, here 500 ms before the answer to the
  // running load arrives.
  tab.invalidateTeamToken();
  await passTime(1000);
  await load;
  expect(localStorage.getItem("teamToken:7")).toBeNull();
});

test("the identity of a session outlives its tokens and tells people and regions apart", () => {
  const key = tab.sessionIdentityKey();
  tab.writeAccessToken(accessTokenFor("u1").access, null);
  expect(tab.sessionIdentityKey()).toBe(key);
  tab.writeAccessToken(accessTokenFor("u2").access, null);
  const another = tab.sessionIdentityKey();
  tab.setCurrentContour("uz-prod");
  // Three keys must differ: the first user, the second user, and the second user in another
  // region.
  expect(new Set([key, another, tab.sessionIdentityKey()]).size).toBe(3);
  tab.clearAccessToken();
  expect(tab.isAnonymousIdentityKey(tab.sessionIdentityKey())).toBe(true);
});
