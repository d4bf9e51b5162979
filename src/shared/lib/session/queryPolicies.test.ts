import { expect, test } from "vitest";
import { ApiError } from "../http/ApiError";
import { transientErrorRefetchInterval } from "./queryPolicies";

test.each([
  ["error", 503, 30_000],
  ["error", 404, false],
  ["pending", 503, false],
])("only a passing failure is asked for again: %s after %i", (status, code, interval) => {
  const error = new ApiError({ status: code, url: "/" });
  for (const told of [error, new Error("Касса не отвечает", { cause: error })]) {
    expect(transientErrorRefetchInterval({ state: { status, error: told, data: undefined } })).toBe(interval);
  }
});

test.each([
  ["as long as a limit says", 429, "300", 300_000],
  ["as after any failure where the service is down, which can't know", 503, "3600", 30_000],
  ["as after any failure where a limit names no number", 429, "", 30_000],
])("a screen that couldn't be loaded waits %s", (_, status, wanted, interval) => {
  const error = new ApiError({ status, url: "/", headers: new Headers({ "retry-after": wanted }) });
  expect(transientErrorRefetchInterval({ state: { status: "error", error, data: undefined } })).toBe(
    interval,
  );
});
