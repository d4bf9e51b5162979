import { expect, test } from "vitest";
import { FRESHNESS_REGISTRY } from "./freshness";
import { FRESHNESS_SOURCES } from "./freshnessSources";

test("each kind of data is there once, with what keeps it fresh", () => {
  expect([...FRESHNESS_REGISTRY.keys()].sort()).toEqual([...FRESHNESS_SOURCES.keys()].sort());
});
