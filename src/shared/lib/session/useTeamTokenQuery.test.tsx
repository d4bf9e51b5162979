/*
 * Mounts the token hook in a bare React root against a tab from the session test helpers. The
 * clock is held, so timeouts and renewals come only as far as a test passes the time. The outcome
 * is read from the query cache, not from the markup.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { accessTokenFor, holdTime, openTab, passTime, serveSession, silence } from "./testTabs";

let tab: Awaited<ReturnType<typeof openTab>>;
let client: QueryClient;
let root: Root;
let useToken: typeof import("./useTeamTokenQuery").useTeamTokenQuery;

function Screen() {
  return useToken("7").data;
}

beforeEach(async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  holdTime();
  tab = await openTab();
  useToken = (await import("./useTeamTokenQuery")).useTeamTokenQuery;
  client = new QueryClient();
  root = createRoot(document.createElement("div"));
  // Started first and awaited after time has passed, as a timer that the save may wait for can't
  // fire by itself.
  const saved = tab.saveRefreshToken("r1");
  await passTime(100);
  await saved;
});

afterEach(() => {
  act(() => root.unmount());
  vi.useRealTimers();
});

async function showFor(ms: number) {
  await act(async () =>
    root.render(
      <QueryClientProvider client={client}>
        <Screen />
      </QueryClientProvider>,
    ),
  );
  await act(() => passTime(ms));
  return client.getQueryState(["team-token", "7"]);
}

test("a slow line delays the token and never ends the session", async () => {
  tab.setCurrentContour("legacy");
  serveSession().onTheWay = (_, signal) => silence(signal);
  // An attempt times out after 35 s and the next follows 6 s later, so at 36 s the query is
  // between the two.
  expect(await showFor(36_000)).toMatchObject({
    status: "pending",
    fetchFailureReason: { name: "TimeoutError" },
  });
});

test("the access token that stands in is replaced as soon as it is renewed", async () => {
  tab.setCurrentContour("ru-prod");
  const { access, access_expires_at } = accessTokenFor("u1");
  tab.writeAccessToken(access, access_expires_at);
  expect(await showFor(100)).toMatchObject({ data: access });

  serveSession();
  // Not awaited yet, because only showFor moves the clock on.
  const renewal = tab.refreshAccessToken({ rejectedAccess: access });
  expect(await showFor(1000)).toMatchObject({ data: (await renewal).access });
});
