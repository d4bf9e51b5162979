/*
 * Checks what happens when an app is opened: whether it is awake, how its token is obtained and
 * renewed, and which cookie carries it. A small component runs the wake and token hooks for the
 * active workspace and leaves their results in variables of the module, while the tests report
 * events through the wake store. The later tests call plain functions for cookies, polling,
 * domains and updates with fixed values and need no page. The client is the application's shared
 * one, so cached data isn't renewed between tests by this code.
 */
import { QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { useActiveWorkspaceId, useTeamsStore } from "@/entities/teams/store";
import { queryClient } from "@/shared/lib/query/queryClient";
import { serveTests } from "@/shared/lib/testService";
import { drawUntil, showOnTestPage } from "@/shared/ui/showOnTestPage";
import { installedAppsCache } from "./cache";
import { changeDomains, detailPollMs } from "./detail";
import { type AppDomain, parseAppDomain, parseInstallationDetail } from "./records";
import {
  appTokenCookieMaxAge,
  appTokenCookieName,
  sharedCookieDomain,
  writeAppTokenCookie,
} from "./tokenCookie";
import { hasKnownUpdate, mayHaveUpdate } from "./updates";
import { useInstallationWake, WAKE_SLOW_AFTER_MS } from "./useInstallationWake";
import { appTokenRefreshDelay, useInstalledAppToken } from "./useInstalledAppToken";
import { noteFailed, noteJoin, noteReady } from "./wakeStore";

const { control, place, signIn } = serveTests({ apps: true });

/**
 * Both are replaced at each render of `Wake`, so checks have to read them anew.
 */
let wake: ReturnType<typeof useInstallationWake>;
let token: ReturnType<typeof useInstalledAppToken>;
function Wake({ appId }: { appId: string }) {
  const teamId = useActiveWorkspaceId();
  wake = useInstallationWake(teamId, appId);
  token = useInstalledAppToken(teamId, appId, { appUrl: null });
  return null;
}

beforeEach(async () => {
  await signIn();
  await useTeamsStore.getState().init(true);
  // Vitest runs the returned function after each test, so that fake timers don't reach the next
  // one even if a test fails.
  return () => vi.useRealTimers();
});

const open = (key: string) =>
  showOnTestPage(
    <QueryClientProvider client={queryClient}>
      <Wake appId={place(key).id} />
    </QueryClientProvider>,
  );
const see = (status: typeof wake.status) => drawUntil(() => expect(wake.status).toBe(status));

test("an app is awake, asleep or stopped when it is opened, and what is heard later counts", async () => {
  await open("running");
  await see("awake");
  await open("stopped-manual");
  await see("stopped");

  const { id } = place("sleeper");
  // This failure is reported before the app is opened, so it must not count: the status below is
  // waking, not failed.
  act(() => noteFailed(id));
  // The short pause sets the old failure apart in time from the opening that follows.
  await new Promise((next) => setTimeout(next, 5));
  await open("sleeper");
  await see("waking");
  // The same report as before, but now during the waking, so it counts.
  act(() => noteFailed(id));
  await see("failed");
  act(() => wake.retry());
  await see("waking");
  act(() => noteReady(id));
  await see("awake");
  // The app runs now: only opening it anew asks again.
  act(() => noteFailed(id));
  // Checked at once and not waited for, because the status has to stay as it was.
  expect(wake.status).toBe("awake");
});

test("an app that wakes for long is asked again when events may have been missed", async () => {
  // Only these three are faked. The fake clock also moves along with the real one, so that waiting
  // for the service's answers doesn't stall.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"], shouldAdvanceTime: true });
  await open("sleeper");
  await see("waking");
  await act(() => vi.advanceTimersByTimeAsync(WAKE_SLOW_AFTER_MS));
  expect(wake.status).toBe("slow");
  // The service finishes the waking, but no `noteReady` follows, as if the event had been missed.
  // Joining again is what makes the hook ask.
  await control("POST", "/apps/sleeper", { do: "wake_done" });
  act(noteJoin);
  await see("awake");
});

test("an app that is only just starting lets the viewer in when it can", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"], shouldAdvanceTime: true });
  // The first six requests for a token fail with 503, and the one after them gets through.
  const starting = { path: "/client-api/apps/installed/*/token", times: 6, status: 503 };
  await control("POST", "/rules", starting);
  await open("running");
  const queryKey = installedAppsCache.keys.token(place("running").id);
  await act(() =>
    vi.waitFor(async () => {
      // Each round skips eight seconds, so the pauses between attempts pass without real waiting.
      await vi.advanceTimersByTimeAsync(8000);
      expect(queryClient.getQueryData(queryKey)).toBeTruthy();
    }),
  );
  expect(token.data?.token).toBeTruthy();
});

test("a clock that is an hour ahead doesn't let the viewer in anew every few seconds", async () => {
  // The service's clock is set back by 3590 seconds, so its times look almost an hour old to the
  // browser. A token's end taken as it stands would seem that much too near, yet the renewal has
  // to stay more than a minute away.
  await control("POST", "/clock", { advance: -3_590_000 });
  await open("running");
  await drawUntil(() => expect(token.data).toBeTruthy());
  expect(appTokenRefreshDelay(token.data?.expiresAt ?? null)).toBeGreaterThan(60_000);
});

test("an app's cookie reaches the app and no other site", async () => {
  // The domain is the part that both hosts share, whatever the case of the letters.
  expect(sharedCookieDomain("Team.quillo.example", "app.quillo.example")).toBe("quillo.example");
  expect(sharedCookieDomain("quillo.example", "app.quillo.example")).toBe("quillo.example");
  // These two share only the last label, and a cookie can't be set for a whole top-level domain.
  expect(sharedCookieDomain("quillo.example", "app.other.example")).toBeNull();
  expect(sharedCookieDomain("localhost", "localhost")).toBeNull();
  // The exact name is pinned: whoever reads the cookie has to arrive at the same one for this id.
  expect(await appTokenCookieName("a")).toBe("qloca978112ca1bbdcafac231b39a23dc4d");
  const cookie = { installationId: "a", appUrl: "https://app.quillo.example/", token: "t", expiresAt: null };
  // Watching the setter shows the whole string. Reading `document.cookie` would give back names
  // and values without the attributes.
  const write = vi.spyOn(document, "cookie", "set");
  // The cookie is `Secure`, so over plain http nothing is written, and the caller learns that from
  // the false.
  expect(await writeAppTokenCookie(cookie, { protocol: "http:", hostname: "team.quillo.example" })).toBe(
    false,
  );
  expect(write).not.toHaveBeenCalled();
  expect(await writeAppTokenCookie(cookie, { protocol: "https:", hostname: "team.quillo.example" })).toBe(
    true,
  );
  expect(write).toHaveBeenCalledWith(
    "qloca978112ca1bbdcafac231b39a23dc4d=t; Domain=quillo.example; Path=/; Secure; SameSite=None; Max-Age=3600",
  );
});

// Renewal comes a minute before the end: 600,000 ms gives 540,000. With 30,000 ms left that would
// lie in the past, so the delay stops at 5000 and the cookie's age at 60 seconds. Without a known
// end an hour is assumed, hence 3,540,000 ms and 3600 seconds.
test.each([
  [null, 3540_000, 3600],
  [30_000, 5000, 60],
  [600_000, 540_000, 600],
])("a token that ends in %s ms is renewed in %i ms, and its cookie lives %i s", (end, delay, age) => {
  // The second argument is the present moment. With 0 the end is simply the time that is left.
  expect(appTokenRefreshDelay(end, 0)).toBe(delay);
  expect(appTokenCookieMaxAge(end, 0)).toBe(age);
});

test("an app's page is asked for more often while something about it may change", () => {
  // Goes through the real parser, so the fields are written as the service sends them. A null from
  // it becomes undefined, which `detailPollMs` accepts.
  const pollOf = (state: string, domain = {}) =>
    detailPollMs(
      parseInstallationDetail({
        app: { id: "a" },
        health: { state },
        domains: [{ domain: "a.example", ...domain }],
      }) ?? undefined,
    );
  expect(pollOf("HEALTHY")).toBe(60_000);
  expect(pollOf("UNHEALTHY")).toBe(20_000);
  // A healthy app is polled every 20 seconds as well while the automatic issue of a certificate
  // stands as failed.
  expect(pollOf("HEALTHY", { certificate_auto_issue: true, issue_state: "ISSUE_FAILED" })).toBe(20_000);
});

test("a domain takes its place in the list as soon as the service has answered", () => {
  const domain = (name: string, fields = {}) => parseAppDomain({ domain: name, ...fields }) as AppDomain;
  const list = [domain("a"), domain("b")];
  const changed = domain("a", { activated_at: 5 });
  const body = { domain: "a" };
  // The changed domain replaces the old one in its place, so the order holds.
  expect(changeDomains(list, { kind: "activate", domain: "a" }, changed)).toEqual([changed, list[1]]);
  expect(changeDomains(list, { kind: "attach", body: { domain: "c" } }, domain("c"))).toHaveLength(3);
  // Without the new domain in the answer the list can't be worked out, and null says so. Detaching
  // needs no answer, as the next check shows.
  expect(changeDomains(list, { kind: "attach", body }, null)).toBeNull();
  expect(changeDomains(list, { kind: "detach", domain: "a" }, null)).toEqual([list[1]]);
});

// A space at the end makes no new version. If either version is unknown, no update is known, but
// there may be one.
test.each([
  ["1.4", "1.4 ", false, false],
  ["1.3", "1.4", true, true],
  [null, "1.4", false, true],
  ["1.4", null, false, true],
])(
  "an app of version %s, offered as %s, has an update: %s, or may have one: %s",
  (version, latestVersion, is, may) => {
    const catalog = [{ id: "a", latestVersion }];
    expect(hasKnownUpdate({ appGlobalId: "a", version }, catalog)).toBe(is);
    expect(mayHaveUpdate({ appGlobalId: "a", version }, catalog)).toBe(may);
    // Without an `appGlobalId` there is nothing to look up in the catalogue, so not even a
    // possible update is reported.
    expect(mayHaveUpdate({ version }, catalog)).toBe(false);
  },
);
