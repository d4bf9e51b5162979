// @vitest-environment jsdom
import { readFileSync } from "node:fs";
import { expect, test, vi } from "vitest";
import { doesSiteAnswer } from "./doesSiteAnswer";

test.each([
  ["our own page", () => new Response(readFileSync("index.html")), true],
  ["the page of a hotel's network", () => new Response("<!doctype html><title>Wi-Fi</title>"), false],
  ["no page", () => new Response("", { status: 502 }), false],
  ["nothing", () => Promise.reject(new TypeError("Failed to fetch")), false],
])("the site is there when it answers with %s: %s", async (_, answer, isThere) => {
  vi.stubGlobal("fetch", async () => answer());
  expect(await doesSiteAnswer()).toBe(isThere);
});
