import { beforeEach, expect, test, vi } from "vitest";
import { dropPendingDebouncedWrites } from "@/shared/lib/storage/debouncedJsonStorage";
import { readWords } from "@/shared/lib/storage/keptWords";
import { createDraftsStorage } from "./draftsStorage";
import {
  clearComposerHandovers,
  composerAttachmentsMemory,
  publishCitationRequest,
  takeCitationRequest,
  takePendingQuote,
  toMarkdownQuote,
  usePendingComposerPushStore,
  usePendingQuoteStore,
} from "./handovers";
import type { ComposerAttachment } from "./records";
import { findDraftTextForThread, useThreadDraftsStore, useThreadEditDraftsStore } from "./store";

const THREADS = "qlo:thread-drafts";
const drafts = () => useThreadDraftsStore.getState();
const edits = () => useThreadEditDraftsStore.getState();
const stored = (): Record<string, { text: string }> =>
  JSON.parse(localStorage.getItem(THREADS) ?? '{"state":{"drafts":{}}}').state.drafts;
const leavePage = () => window.dispatchEvent(new Event("pagehide"));

beforeEach(() => {
  // The database answers all the same.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  drafts().clearAll();
  edits().clearAll();
  clearComposerHandovers();
  return () => void vi.useRealTimers();
});

test("a draft survives a reload, also when the page is left at once", () => {
  drafts().setDraft("t", "a", "Привет");
  expect(stored()).toEqual({});
  vi.advanceTimersByTime(500);
  expect(stored()["t:a"]?.text).toBe("Привет");
  drafts().setDraft("t", "a", "Привет!");
  leavePage();
  expect(stored()["t:a"]?.text).toBe("Привет!");
});

test("a sent text is no draft any more, even when the page crashes at once", () => {
  drafts().setDraft("t", "a", "Привет");
  vi.advanceTimersByTime(500);
  drafts().setDraft("t", "a", "");
  expect(stored()).toEqual({});
});

test("another device changes or ends the draft, but takes no words that only this one has", () => {
  const { setDraft, getDraft, getReplyDraft, copyServerDraft, markStored } = drafts();
  const from = (text: string, updatedDate: number) => ({ text, replyMessageId: "M1", updatedDate });
  setDraft("t", "a", "отсюда");
  copyServerDraft("t", "a", from("раньше", Date.now() - 1000));
  copyServerDraft("t", "a", null);
  expect(getDraft("t", "a")).toBe("отсюда");
  copyServerDraft("t", "a", from("с телефона", Date.now() + 1000));
  expect([getDraft("t", "a"), getReplyDraft("t", "a")]).toEqual(["с телефона", "M1"]);
  copyServerDraft("t", "a", null);
  expect(drafts().drafts).toEqual({});

  setDraft("t", "a", "начало");
  markStored("t", "a", "начало");
  setDraft("t", "a", "начало и ещё");
  copyServerDraft("t", "a", null);
  expect(getDraft("t", "a")).toBe("начало и ещё");
  setDraft("t", "a", "начало");
  copyServerDraft("t", "a", null);
  expect(drafts().drafts).toEqual({});
});

test.each([
  ["Я тут подумала…", "Я тут подумала, едем", ""],
  ["1. Стулья!\n2. ", "1. Стулья!", ""],
  ["Едем!\nВ час", "Едем!\r\nВ час дня", ""],
  ["Я тут подумала о море", "Я тут подумала, едем", "Я тут подумала о море"],
])("the draft «%s» after the message «%s»: «%s»", (draft, message, left) => {
  drafts().setDraft("t", "a", draft);
  drafts().markStored("t", "a", draft);
  drafts().keepUnlessSent("t", "a", message);
  drafts().copyServerDraft("t", "a", null);
  expect(drafts().getDraft("t", "a")).toBe(left);
});

test("the next account finds none of this one's drafts", () => {
  drafts().setDraft("t", "a", "stored");
  edits().setEditDraft("t", "a", "m", "stored");
  leavePage();
  drafts().setDraft("t", "b", "not stored yet");
  edits().setEditDraft("t", "b", "m", "not stored yet");
  drafts().clearAll();
  edits().clearAll();
  dropPendingDebouncedWrites();
  vi.advanceTimersByTime(1000);
  leavePage();
  expect(localStorage).toHaveLength(0);
});

/** Another window of the same browser. */
function openWindow() {
  let seen = {};
  const storage = createDraftsStorage({
    key: THREADS,
    maxDrafts: 100,
    parse: ({ text, updatedAt }) => ({ text: String(text), updatedAt: Number(updatedAt) }),
    onChangedElsewhere: (drafts) => {
      seen = drafts;
    },
  });
  return { storage, seen: () => seen };
}

test("windows keep each other's drafts, and none puts a sent one back", () => {
  drafts().setDraft("t", "a", "one");
  drafts().setDraft("t", "b", "two");
  leavePage();
  const other = openWindow();
  other.storage.write("t:a", undefined);
  other.storage.write("t:c", { text: "three", updatedAt: 3 });
  leavePage();
  drafts().setDraft("t", "b", "two!");
  leavePage();
  expect(Object.entries(stored()).map(([key, { text }]) => [key, text])).toEqual([
    ["t:b", "two!"],
    ["t:c", "three"],
  ]);

  const event = { key: THREADS, newValue: localStorage.getItem(THREADS) };
  window.dispatchEvent(new StorageEvent("storage", event));
  expect(drafts().getDraft("t", "a")).toBe("");
  expect(drafts().getDraft("t", "c")).toBe("three");
});

test("a killed browser finds again what its local storage had no time for", async () => {
  vi.useRealTimers();
  const draft = (text: string, updatedAt = Date.now()) => ({ text, updatedAt });
  const killed = openWindow();
  for (const [key, text] of Object.entries({ lost: "lost", sent: "sent", typed: "old" })) {
    killed.storage.write(key, draft(text));
  }
  leavePage();
  const onDisk = localStorage.getItem(THREADS) ?? "";
  killed.storage.write("lost", draft("lost and more", Date.now() + 1));
  killed.storage.write("sent", undefined);
  await vi.waitFor(async () => expect((await readWords(`${THREADS}:`)).get("sent")?.value).toBe(null));

  localStorage.setItem(THREADS, onDisk);
  const next = openWindow();
  next.storage.write("typed", draft("typed at once", Date.now() + 1));
  await vi.waitFor(() =>
    expect(next.seen()).toMatchObject({ lost: { text: "lost and more" }, typed: { text: "typed at once" } }),
  );
  expect(next.seen()).not.toHaveProperty("sent");
});

test("what a window hears late of a draft doesn't undo what another has added to it", () => {
  drafts().setDraft("t", "a", "Да");
  leavePage();
  const other = openWindow();
  other.storage.write("t:a", { text: "Да, иду", updatedAt: Date.now() + 1000 });
  leavePage();
  drafts().markStored("t", "a", "Да");
  leavePage();
  expect(stored()["t:a"]?.text).toBe("Да, иду");
});

test("a draft that found no room on the disk stays, whatever another window writes", () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new Error("full");
  });
  drafts().setDraft("t", "a", "only here");
  leavePage();
  full.mockRestore();
  window.dispatchEvent(new StorageEvent("storage", { key: THREADS, newValue: "{}" }));
  expect(drafts().getDraft("t", "a")).toBe("only here");
});

test("a sign-out in another window takes along what was typed here", () => {
  drafts().setDraft("t", "a", "private");
  localStorage.removeItem(THREADS);
  window.dispatchEvent(new StorageEvent("storage", { key: THREADS, newValue: null }));
  leavePage();
  expect(drafts().drafts).toEqual({});
  expect(localStorage).toHaveLength(0);
});

test("an answer stays chosen without a text, and goes with the last of both", () => {
  drafts().setReplyDraft("t", "a", "M1");
  drafts().setDraft("t", "a", "text");
  drafts().setDraft("t", "a", "");
  expect(drafts().getReplyDraft("t", "a")).toBe("M1");
  const before = drafts().drafts;
  drafts().setReplyDraft("t", "a", "M1");
  expect(drafts().drafts).toBe(before);
  drafts().setReplyDraft("t", "a");
  expect(drafts().drafts).toEqual({});
});

test("the newest drafts stay, cut to their first ten thousand letters", () => {
  for (let i = 0; i <= 100; i++) {
    vi.advanceTimersByTime(1);
    drafts().setDraft("t", i === 100 ? "last" : `n${i}`, "x".repeat(10_001));
    if (i === 99) drafts().setDraft("t", "n0", "again");
    edits().setEditDraft("t", "a", `m${i}`, "text");
  }
  expect(Object.keys(drafts().drafts)).toHaveLength(100);
  expect(drafts().getDraft("t", "n0")).toBe("again");
  expect(drafts().getDraft("t", "n1")).toBe("");
  expect(drafts().getDraft("t", "last")).toHaveLength(10_000);
  expect(Object.keys(edits().drafts)).toHaveLength(50);
  expect(findDraftTextForThread(drafts().drafts, "n0")).toBe("again");
});

test("what was given to a composer waits for it in order, and not for the next person", () => {
  const file = (id: string): ComposerAttachment => ({ id, type: "file", name: id, file: new File([], id) });
  const { push, take } = usePendingComposerPushStore.getState();
  push("t:a", { text: "first", attachments: [file("1")], replyToId: "M1" });
  push("t:a", { text: "", attachments: [file("2")], replyToId: "M2" });
  push("t:a", { text: "second", attachments: [] });
  expect(take("t:a")).toMatchObject({
    text: "first\nsecond",
    attachments: [{ id: "1" }, { id: "2" }],
    replyToId: "M1",
  });
  expect(take("t:a")).toBeUndefined();

  const citation = {
    teamId: "t",
    threadId: "a",
    docId: "d",
    fingerprint: "",
    previewText: "",
    previewMarkdown: "",
  };
  publishCitationRequest(citation);
  publishCitationRequest({ ...citation, docId: "newer" });
  expect(takeCitationRequest("t", "b")).toBeUndefined();
  expect(takeCitationRequest("t", "a")?.docId).toBe("newer");

  const key = composerAttachmentsMemory.key("t", "a");
  composerAttachmentsMemory.write(key, [file("3")]);
  usePendingQuoteStore.getState().set("a", "quote");
  publishCitationRequest(citation);
  push("t:a", { text: "first", attachments: [] });
  clearComposerHandovers();
  expect([
    composerAttachmentsMemory.read(key),
    takePendingQuote("a"),
    takeCitationRequest("t", "a"),
    take("t:a"),
  ]).toEqual([[], undefined, undefined, undefined]);
});

test("a quote for a private answer is good for twenty seconds", () => {
  const { set } = usePendingQuoteStore.getState();
  set("a", toMarkdownQuote("  one\r\ntwo \n"));
  vi.advanceTimersByTime(20_000);
  expect(takePendingQuote("a")).toBe("> one\n> two\n\n");
  set("a", "late");
  vi.advanceTimersByTime(20_001);
  expect(takePendingQuote("a")).toBeUndefined();
  expect(usePendingQuoteStore.getState().pending).toBeNull();
});
