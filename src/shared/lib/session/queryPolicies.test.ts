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
