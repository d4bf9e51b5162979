// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { forgetWords, keepWords, readWords } from "./keptWords";

const NOON = Date.UTC(2026, 2, 1, 12);

beforeEach(() => {
  // The database answers all the same.
  vi.useFakeTimers({ toFake: ["Date"], now: NOON });
  return () => void vi.useRealTimers();
});

const readValues = async () => [...(await readWords("")).values()].map(({ value }) => value);

test("a sign-out takes along what was written before, and nothing from the same moment after it", async () => {
  keepWords("a", "Анна");
  keepWords("b", "Анна");
  await vi.waitFor(async () => expect(await readValues()).toEqual(["Анна", "Анна"]));
  const isOver = forgetWords();
  keepWords("a", "Борис");
  await isOver;
  await vi.waitFor(async () => expect(await readValues()).toEqual(["Борис"]));
});

test("a sign-out takes along what was written before the clock was set back", async () => {
  keepWords("a", "Анна");
  await vi.waitFor(async () => expect(await readValues()).toContain("Анна"));
  vi.setSystemTime(NOON - 3_600_000);
  await forgetWords();
  expect(await readValues()).toEqual([]);
});

test("a database that opens too slowly is asked again", async () => {
  keepWords("a", "Анна");
  await vi.waitFor(async () => expect(await readValues()).toEqual(["Анна"]));
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  vi.spyOn(indexedDB, "open").mockReturnValueOnce(new IDBOpenDBRequest());
  const found = readValues();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await found).toEqual(["Анна"]);
});

test("who comes back from a holiday hears what was removed before it, whatever is read first", async () => {
  await forgetWords();
  keepWords("messages:1", null);
  await vi.waitFor(async () => expect(await readValues()).toEqual([null]));
  vi.setSystemTime(NOON + 30 * 86_400_000);
  await readWords("drafts:");
  expect([...(await readWords("messages:")).keys()]).toEqual(["1"]);
  expect(await readValues()).toEqual([]);
});
