import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { fuzzRecord } from "@/shared/lib/wire/fuzzRecord";
import {
  type CardChoice,
  discardPendingCardUserStateWrites,
  flushCardUserState,
  getCardUserStateEntry,
  readCardUserStateEntry,
  recordCardSubmission,
  setCardFormValue,
  useCardUserState,
  wipeCardUserState,
} from "./cardAnswersStore";

const KEY = "qlo.card.userState.v1";
const choice: CardChoice = { kind: "action", blockIndex: 0, id: "yes" };
const stored = () => JSON.parse(localStorage.getItem(KEY) ?? "{}");

function writeInOtherTab(entries: object) {
  localStorage.setItem(KEY, JSON.stringify({ ...stored(), ...entries }));
  window.dispatchEvent(new StorageEvent("storage", { key: KEY }));
}

const ChosenId = () => useCardUserState("m", 1, true)?.submitted?.choice.id ?? "ничего";

beforeEach(() => {
  vi.useFakeTimers();
  wipeCardUserState();
});
afterEach(() => {
  wipeCardUserState();
  vi.useRealTimers();
});

test("what was typed is kept, also when the tab closes at once", () => {
  setCardFormValue("m", 1, "name", "Ки", 10);
  setCardFormValue("m", 1, "name", "Кира", 11);
  expect(stored()).toEqual({});
  window.dispatchEvent(new Event("pagehide"));
  expect(stored()).toEqual({ m: { rev: 1, form: { name: "Кира" }, touchedAt: 11 } });
});

test("an answer closes the card in every tab", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const host = document.createElement("div");
  const root = createRoot(host);
  await act(() => root.render(<ChosenId />));
  await act(() => setCardFormValue("m", 1, "name", "Кира", 10));
  expect(host.textContent).toBe("ничего");

  await act(() => writeInOtherTab({ m: { rev: 1, submitted: { choice, at: 11 }, touchedAt: 11 } }));
  expect(host.textContent).toBe("yes");
  setCardFormValue("m", 1, "name", "Анна", 12);
  flushCardUserState();
  expect(stored().m).toEqual({ rev: 1, submitted: { choice, at: 11 }, touchedAt: 11 });
  await act(() => root.unmount());
});

test("a changed card starts anew, and a view of the old one can't bring it back", () => {
  recordCardSubmission("m", 1, choice, 10);
  expect(getCardUserStateEntry("m", 2)).toBeUndefined();
  setCardFormValue("m", 2, "name", "Кира", 11);
  setCardFormValue("m", 1, "name", "Анна", 12);
  recordCardSubmission("m", 1, choice, 13);
  expect(getCardUserStateEntry("m", 2)).toEqual({ rev: 2, form: { name: "Кира" }, touchedAt: 11 });
});

test("tabs keep each other's answers, and the oldest of 200 make room", () => {
  const others = Array.from({ length: 200 }, (_, index) => [`o${index}`, { rev: 1, touchedAt: index + 1 }]);
  setCardFormValue("m", 1, "name", "Кира", 1000);
  localStorage.setItem(KEY, JSON.stringify(Object.fromEntries(others)));
  vi.advanceTimersByTime(400);
  const messageIds = Object.keys(stored());
  expect(messageIds).toHaveLength(200);
  expect(messageIds).toContain("m");
  expect(messageIds).not.toContain("o0");
});

test("a sign-out leaves nothing, and a switch of accounts writes nothing more", () => {
  recordCardSubmission("m", 1, choice, 10);
  wipeCardUserState();
  expect(localStorage.getItem(KEY)).toBeNull();
  setCardFormValue("m", 1, "name", "Кира", 11);
  discardPendingCardUserStateWrites();
  vi.advanceTimersByTime(1000);
  expect(localStorage.getItem(KEY)).toBeNull();
});

test("a stored entry that is broken is dropped", () => {
  const entry = {
    rev: 1,
    form: { a: "1", b: 2 },
    submitted: { choice: { ...choice, value: 4 }, at: 5 },
    touchedAt: 5,
  };
  expect(readCardUserStateEntry(entry)).toEqual({ ...entry, form: { a: "1" } });
  for (const broken of [
    { rev: "1" },
    { submitted: null },
    { submitted: { choice: { ...choice, kind: "bet" }, at: 5 } },
  ]) {
    expect(readCardUserStateEntry({ ...entry, ...broken })).toBeNull();
  }
  fuzzRecord(entry, readCardUserStateEntry);
});
