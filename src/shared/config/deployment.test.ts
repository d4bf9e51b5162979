import { readdirSync, readFileSync } from "node:fs";
import { expect, test } from "vitest";

const sources = readdirSync("src", { recursive: true, encoding: "utf8" })
  .filter((path) => /\.(tsx?|css)$/.test(path) && !/\.test\.|^shared.config|^pages.kit/.test(path))
  .map((path) => `src/${path}`);

const ADDRESS = /\b(?:https?|wss?):\/\/(?:[\w-]+\.)+[a-z]{2,}/gi;
/** Names that are reserved for examples, and the name space of SVG. */
const NO_HOST = /(?:\.example|\/example\.org|\/www\.w3\.org)$/;
const SECRET =
  /\w*(?:api_?key|secret|password)\w*["']?\s*[:=]\s*["'`][\w+/=-]{8,}|\bAIza[\w-]{35}|\beyJ[\w-]{10,}\./gi;

test("no host name, key or password stands outside the settings", () => {
  expect(sources).toContain("src/shared/lib/http/apiRequest.ts");
  const found = [...sources, "index.html"].flatMap((path) => {
    const text = readFileSync(path, "utf8");
    const hosts = (text.match(ADDRESS) ?? []).filter((address) => !NO_HOST.test(address));
    return [...hosts, ...(text.match(SECRET) ?? [])].map((match) => `${path}: ${match}`);
  });
  expect(found).toEqual([]);
});
