// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { dropPendingDebouncedWrites } from "@/shared/lib/storage/debouncedJsonStorage";
import { readWords } from "@/shared/lib/storage/keptWords";
import { createDraftsStorage } from "./draftsStorage";
import { useThreadEditDraftsStore } from "./store";

const KEY = "qlo:thread-edit-drafts";
const edits = () => useThreadEditDraftsStore.getState();
const edit = (messageId: string, text: string) => edits().setEditDraft("t", "a", messageId, text);
const editOf = (messageId: string) => edits().getEditDraft("t", "a", messageId);
const stored = (): Record<string, { text: string }> =>
  JSON.parse(localStorage.getItem(KEY) ?? '{"state":{"drafts":{}}}').state.drafts;
const leavePage = () => window.dispatchEvent(new Event("pagehide"));

beforeEach(() => {
  // The database answers all the same.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  edits().clearAll();
  return () => void vi.useRealTimers();
});

/** Another window of the same browser. */
function openWindow() {
  let seen = {};
  const storage = createDraftsStorage({
    key: KEY,
    maxDrafts: 100,
    parse: ({ text, updatedAt }) => ({ text: String(text), updatedAt: Number(updatedAt) }),
    onChangedElsewhere: (drafts) => {
      seen = drafts;
    },
  });
  return { storage, seen: () => seen };
}

test("a correction survives a reload, also when the page is left at once", () => {
  edit("m", "Привет");
  expect(stored()).toEqual({});
  vi.advanceTimersByTime(500);
  expect(stored()["t:a:m"]?.text).toBe("Привет");
  edit("m", "Привет!");
  leavePage();
  expect(stored()["t:a:m"]?.text).toBe("Привет!");
});

test("windows keep each other's drafts, and none puts a sent one back", () => {
  edit("m", "one");
  edit("n", "two");
  leavePage();
  const other = openWindow();
  other.storage.write("t:a:m", undefined);
  other.storage.write("t:a:o", { text: "three", updatedAt: 3 });
  leavePage();
  edit("n", "two!");
  leavePage();
  expect(Object.entries(stored()).map(([key, { text }]) => [key, text])).toEqual([
    ["t:a:n", "two!"],
    ["t:a:o", "three"],
  ]);

  window.dispatchEvent(new StorageEvent("storage", { key: KEY, newValue: localStorage.getItem(KEY) }));
  expect([editOf("m"), editOf("o")]).toEqual([undefined, "three"]);
});

test("a changed draft stays so when another window writes in the same moment, until that one ends it", () => {
  edit("m", "Едем в пятницу");
  leavePage();
  const hear = (newValue: string) => {
    localStorage.setItem(KEY, newValue);
    window.dispatchEvent(new StorageEvent("storage", { key: KEY, newValue }));
  };
  const before = (localStorage.getItem(KEY) ?? "").replace(/"updatedAt":\d+/, '"updatedAt":1');
  edit("m", "Едем");
  leavePage();
  hear(before);
  expect(editOf("m")).toBe("Едем");
  leavePage();
  expect(stored()).toMatchObject({ "t:a:m": { text: "Едем" } });
  hear(JSON.stringify({ state: { drafts: {} } }));
  expect(editOf("m")).toBeUndefined();
});

test("a killed browser finds again what its local storage had no time for", async () => {
  vi.useRealTimers();
  const draft = (text: string, updatedAt = Date.now()) => ({ text, updatedAt });
  const killed = openWindow();
  for (const [key, text] of Object.entries({ lost: "lost", sent: "sent", typed: "old", next: "next" })) {
    killed.storage.write(key, draft(text));
  }
  leavePage();
  const onDisk = localStorage.getItem(KEY) ?? "";
  killed.storage.write("lost", draft("lost and more", Date.now() + 1));
  killed.storage.write("sent", undefined);
  // Another window had begun it by then.
  killed.storage.write("next", undefined, draft("sent before", Date.now() - 1000));
  await vi.waitFor(async () =>
    expect((await readWords(`${KEY}:`)).get("sent")?.value).toHaveProperty("isRemoved"),
  );

  localStorage.setItem(KEY, onDisk);
  const next = openWindow();
  next.storage.write("typed", draft("typed at once", Date.now() + 1));
  await vi.waitFor(() =>
    expect(next.seen()).toMatchObject({
      lost: { text: "lost and more" },
      typed: { text: "typed at once" },
      next: { text: "next" },
    }),
  );
  expect(next.seen()).not.toHaveProperty("sent");
});

test("a draft that found no room on the disk stays, whatever another window writes", () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new Error("full");
  });
  edit("m", "only here");
  leavePage();
  full.mockRestore();
  window.dispatchEvent(new StorageEvent("storage", { key: KEY, newValue: "{}" }));
  expect(editOf("m")).toBe("only here");
});

test("a sign-out, here or in another window, takes along what was typed here", () => {
  edit("m", "private");
  localStorage.removeItem(KEY);
  window.dispatchEvent(new StorageEvent("storage", { key: KEY, newValue: null }));
  leavePage();
  expect(edits().drafts).toEqual({});
  expect(localStorage).toHaveLength(0);

  edit("m", "private");
  edits().clearAll();
  dropPendingDebouncedWrites();
  vi.advanceTimersByTime(1000);
  leavePage();
  expect(localStorage).toHaveLength(0);
});

test("the newest corrections stay", () => {
  for (let i = 0; i <= 50; i++) {
    vi.advanceTimersByTime(1);
    edit(`m${i}`, "text");
  }
  expect(Object.keys(edits().drafts)).toHaveLength(50);
  expect(editOf("m0")).toBeUndefined();
});
