// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { resetStepsOf } from "@/shared/lib/session/resetSteps";
import { dropPendingDebouncedWrites } from "@/shared/lib/storage/debouncedJsonStorage";
import { readWords } from "@/shared/lib/storage/keptWords";
import { createDraftsStorage } from "./draftsStorage";
import { attachComposer, putIntoComposer } from "./putIntoComposer";
import type { ComposerAttachment } from "./records";
import { noteSavedDraft } from "./savedDrafts";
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
  for (const forget of resetStepsOf("state")) forget();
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

test("another device changes or ends the draft, but takes no words that only this one has", () => {
  const { setDraft, getDraft, getReplyDraft, copyServerDraft, markStored } = drafts();
  const from = (text: string, updatedDate: number) => ({ text, replyMessageId: "M1", updatedDate });
  setDraft("t", "a", "отсюда");
  copyServerDraft("t", "a", from("раньше", Date.now() - 1000));
  copyServerDraft("t", "a", null);
  expect(getDraft("t", "a")).toBe("отсюда");
  copyServerDraft("t", "a", from("отсюда и с телефона", Date.now() + 1000));
  expect([getDraft("t", "a"), getReplyDraft("t", "a")]).toEqual(["отсюда и с телефона", "M1"]);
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

test.each(["copyServerDraft", "markStored"] as const)(
  "what another device begins anew, and ends, takes none of the words that the service had from here: %s",
  (hear) => {
    const { setDraft, getDraft, copyServerDraft, markStored } = drafts();
    setDraft("t", "a", "Длинное письмо");
    markStored("t", "a", "Длинное письмо");
    if (hear === "markStored") markStored("t", "a", "Да");
    else copyServerDraft("t", "a", { text: "Да", replyMessageId: null, updatedDate: Date.now() + 1000 });
    expect(drafts().drafts["t:a"]?.isCopy).toBeUndefined();
    copyServerDraft("t", "a", null);
    expect(getDraft("t", "a")).toBe("Длинное письмо");
  },
);

test("words that another device has replaced end with what it wrote instead, where they were only shown", () => {
  const { copyServerDraft, markStored, getDraft } = drafts();
  copyServerDraft("t", "a", { text: "Письмо с телефона", replyMessageId: null, updatedDate: Date.now() });
  markStored("t", "a", "Да");
  copyServerDraft("t", "a", null);
  expect(getDraft("t", "a")).toBe("");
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

test("a window that hears of a sent message leaves the next one that another has begun", () => {
  drafts().setDraft("t", "a", "Вот смета");
  drafts().markStored("t", "a", "Вот смета");
  leavePage();
  const other = openWindow();
  other.storage.write("t:a", undefined, drafts().drafts["t:a"]);
  vi.advanceTimersByTime(100);
  other.storage.write("t:a", { text: "Дописать", updatedAt: Date.now() });
  vi.advanceTimersByTime(100);
  drafts().copyServerDraft("t", "a", null);
  vi.advanceTimersByTime(400);
  expect(stored()["t:a"]?.text).toBe("Дописать");
  window.dispatchEvent(new StorageEvent("storage", { key: THREADS, newValue: "changed" }));
  expect(drafts().getDraft("t", "a")).toBe("Дописать");
  vi.advanceTimersByTime(400);
  expect(stored()["t:a"]?.text).toBe("Дописать");
});

test("what another window has begun outlives an earlier message, also when the service tells of it first", () => {
  const other = openWindow();
  other.storage.write("t:a", { text: "Дописать", updatedAt: Date.now() });
  leavePage();
  const { copyServerDraft, keepUnlessSent, getDraft } = drafts();
  copyServerDraft("t", "a", { text: "Дописать", replyMessageId: null, updatedDate: Date.now() + 100 });
  keepUnlessSent("t", "a", "Вот смета");
  copyServerDraft("t", "a", null);
  expect(getDraft("t", "a")).toBe("Дописать");
});

test.each(["Едем", ""])(
  "«%s» stays when the service tells late of longer words that were saved from here",
  (left) => {
    const { setDraft, copyServerDraft, getDraft } = drafts();
    const later = (text: string) => ({ text, replyMessageId: null, updatedDate: Date.now() + 700 });
    setDraft("t", "a", "Едем в пятницу");
    noteSavedDraft("t:a", "Едем в пятницу", undefined);
    setDraft("t", "a", left);
    copyServerDraft("t", "a", later("Едем в пятницу"));
    expect(getDraft("t", "a")).toBe(left);
    copyServerDraft("t", "a", later("Едем на море"));
    expect(getDraft("t", "a")).toBe("Едем на море");
  },
);

test("a draft that ended here stays so when another window has heard of it, or writes in the same moment", () => {
  drafts().setDraft("t", "a", "Едем");
  leavePage();
  const before = localStorage.getItem(THREADS) ?? "";
  const other = openWindow();
  const known = { text: "Едем", updatedAt: Date.now() };
  drafts().setDraft("t", "a", "");
  leavePage();
  other.storage.note("t:a", known);
  leavePage();
  expect(stored()).toEqual({});

  localStorage.setItem(THREADS, before);
  window.dispatchEvent(new StorageEvent("storage", { key: THREADS, newValue: before }));
  expect(drafts().getDraft("t", "a")).toBe("");
  leavePage();
  expect(stored()).toEqual({});
});

test("a changed draft stays so when another window writes in the same moment, until that one ends it", () => {
  drafts().setDraft("t", "changed", "Едем в пятницу");
  leavePage();
  const hear = (newValue: string) => {
    localStorage.setItem(THREADS, newValue);
    window.dispatchEvent(new StorageEvent("storage", { key: THREADS, newValue }));
  };
  const before = (localStorage.getItem(THREADS) ?? "").replace(/"updatedAt":\d+/, '"updatedAt":1');
  drafts().setDraft("t", "changed", "Едем");
  leavePage();
  hear(before);
  expect(drafts().getDraft("t", "changed")).toBe("Едем");
  leavePage();
  expect(stored()).toMatchObject({ "t:changed": { text: "Едем" } });
  hear(JSON.stringify({ state: { drafts: {} } }));
  expect(drafts().getDraft("t", "changed")).toBe("");
});

test("a draft of a device whose clock is ahead is written on here, and goes when it is sent", () => {
  const ahead = { text: "Да", replyMessageId: null, updatedDate: Date.now() + 60_000 };
  drafts().copyServerDraft("t", "a", ahead);
  leavePage();
  drafts().setDraft("t", "a", "Да, иду");
  leavePage();
  expect(stored()["t:a"]?.text).toBe("Да, иду");
  drafts().setDraft("t", "a", "");
  leavePage();
  expect(stored()).toEqual({});
});

test("a killed browser finds again what its local storage had no time for", async () => {
  vi.useRealTimers();
  const draft = (text: string, updatedAt = Date.now()) => ({ text, updatedAt });
  const killed = openWindow();
  for (const [key, text] of Object.entries({ lost: "lost", sent: "sent", typed: "old", next: "next" })) {
    killed.storage.write(key, draft(text));
  }
  leavePage();
  const onDisk = localStorage.getItem(THREADS) ?? "";
  killed.storage.write("lost", draft("lost and more", Date.now() + 1));
  killed.storage.write("sent", undefined);
  // Another window had begun it by then.
  killed.storage.write("next", undefined, draft("sent before", Date.now() - 1000));
  await vi.waitFor(async () =>
    expect((await readWords(`${THREADS}:`)).get("sent")?.value).toHaveProperty("isRemoved"),
  );

  localStorage.setItem(THREADS, onDisk);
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

test("the newest drafts stay, and one that is huge leaves them their room", () => {
  for (let i = 0; i <= 100; i++) {
    vi.advanceTimersByTime(1);
    drafts().setDraft("t", i === 100 ? "last" : `n${i}`, "x".repeat(i === 100 ? 100_001 : 1));
    if (i === 99) drafts().setDraft("t", "n0", "again");
    edits().setEditDraft("t", "a", `m${i}`, "text");
  }
  expect(Object.keys(drafts().drafts)).toHaveLength(100);
  expect(drafts().getDraft("t", "n0")).toBe("again");
  expect(drafts().getDraft("t", "n1")).toBe("");
  expect(drafts().getDraft("t", "last")).toHaveLength(100_000);
  expect(Object.keys(edits().drafts)).toHaveLength(50);
  expect(findDraftTextForThread(drafts().drafts, "n0")).toBe("again");
});

const file = (id: string): ComposerAttachment => ({ id, type: "file", name: id, file: new File([], id) });
const mention = (label: string, start: number) => ({
  entityType: "user" as const,
  id: "2",
  label,
  token: "",
  start,
  end: start + label.length + 1,
});

test("what is put into a closed composer stands above what was written there, in its order, and is stored", () => {
  drafts().setDraft("t", "a", "Да, @Тим", [mention("Тим", 4)]);
  putIntoComposer("t:a", {
    text: "@Анна, раз",
    mentions: [mention("Анна", 0)],
    replyToId: "M1",
    files: [file("1")],
  });
  putIntoComposer("t:a", { text: "два", replyToId: "M2", files: [file("2")] });
  const { text, mentions = [], replyToId } = drafts().drafts["t:a"] ?? { text: "" };
  expect([text, replyToId]).toEqual(["@Анна, раз\nдва\nДа, @Тим", "M1"]);
  expect(mentions.map(({ start, end }) => text.slice(start, end))).toEqual(["@Анна", "@Тим"]);
  leavePage();
  expect(stored()["t:a"]).toMatchObject({ text, mentions, replyToId });

  const take = vi.fn();
  attachComposer("t:a", take)();
  attachComposer("t:a", take)();
  expect(take.mock.calls).toEqual([[{ files: [file("1"), file("2")] }]]);
});

test("words that were written on where others had been put stay whole", () => {
  putIntoComposer("t:a", { text: "раз" });
  drafts().setDraft("t", "a", "раз и ещё");
  putIntoComposer("t:a", { text: "два" });
  expect(drafts().getDraft("t", "a")).toBe("два\nраз и ещё");
});

test("files that wait for a composer aren't there for the next person", () => {
  putIntoComposer("t:a", { files: [file("1")] });
  for (const forget of resetStepsOf("state")) forget();
  const take = vi.fn();
  attachComposer("t:a", take)();
  expect(take).not.toHaveBeenCalled();
});
