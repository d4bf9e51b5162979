import { MutationObserver, type MutationOptions } from "@tanstack/react-query";
import { afterEach, expect, test, vi } from "vitest";
import { createAbortError } from "../async/abort";
import { ApiError } from "../http/ApiError";
import { AccessDeniedError, AuthExpiredError } from "../session/errors";
import { readAccessToken, writeAccessToken } from "../storage/accessToken";
import { appToast } from "../toast";
import { isAccessLostError } from "./errorPolicy";
import { queryClient } from "./queryClient";

afterEach(() => queryClient.clear());

const refused = new ApiError({ status: 400, url: "/a" });

test.each<[string, Error, MutationOptions, number]>([
  ["nobody else tells of", refused, {}, 1],
  ["has a handler of its own", refused, { onError() {} }, 0],
  ["shows its own failure", refused, { meta: { hasOwnErrorUi: true } }, 0],
  ["was cancelled", createAbortError(), {}, 0],
])("a failed change that %s", async (_, error, options, toasts) => {
  const toast = vi.spyOn(appToast, "error");
  const change = new MutationObserver(queryClient, { ...options, mutationFn: () => Promise.reject(error) });
  await change.mutate().catch(() => {});
  expect(toast).toHaveBeenCalledTimes(toasts);
});

test.each([
  [404, "STREAM_NOT_FOUND", true],
  [404, "ROUTE_NOT_FOUND", false],
  [403, "ACCESS_DENIED", true],
  // The account may do nothing for now, and has its place again afterwards.
  [403, "USER_BLOCKED", false],
])("%i %s means that the place is lost: %s", (status, errorCode, isLost) => {
  const error = new ApiError({ status, errorCode, url: "" });
  expect(isAccessLostError(error)).toBe(isLost);
  if (status === 403) expect(isAccessLostError(new AccessDeniedError(error))).toBe(isLost);
});

test("a query that finds the session over empties the cache and signs out", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.stubGlobal("location", { pathname: "/login" });
  vi.stubGlobal("BroadcastChannel", undefined);
  writeAccessToken("access", null);
  queryClient.setQueryData(["team-folders"], ["Работа"]);
  await queryClient.prefetchQuery({
    queryKey: ["user"],
    queryFn: () => Promise.reject(new AuthExpiredError()),
  });
  expect(queryClient.getQueryData(["team-folders"])).toBeUndefined();
  await vi.waitFor(() => expect(readAccessToken()).toBeNull());
});
