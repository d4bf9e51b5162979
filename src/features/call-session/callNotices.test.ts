/*
 * Checks which call events the viewer is told of, that a repeated one is told once, and how often
 * ServerPresence announces a viewer missing from the roster. The last two depend on Date.now(), so
 * the clock is faked.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { CallNotice } from "@/features/call-feeds/createCallEventHandler";
import "@/locales/ruCalls";
import { callNoticeText, isCallNews } from "./callNotices";
import { ServerPresence } from "./ServerPresence";

const about = { threadId: "7" };
/**
 * The viewer is "1" and hasn't begun the call; any id gets the same name, so the texts don't show
 * whose id was looked up.
 */
const view = { isViewer: (id: string | null) => id === "1", isInitiator: false, nameOf: () => "Кира" };

test.each<[CallNotice, string | undefined]>([
  [{ ...about, is: "muted", userId: "1", mutedBy: "2" }, "Микрофон выключил(а) Кира"],
  [{ ...about, is: "muted", userId: "3", mutedBy: "2" }, undefined],
  [{ ...about, is: "left", userId: "1", removedBy: "2" }, "Кира удалил(а) вас из звонка"],
  [{ ...about, is: "left", userId: "1", removedBy: null }, undefined],
  [{ ...about, is: "ended", reason: "reset_by_admin", endedBy: "2" }, "Звонок завершён для всех: Кира"],
  [{ ...about, is: "ended", reason: "reset_by_admin", endedBy: "1" }, undefined],
  [{ ...about, is: "ended", reason: "max_duration", endedBy: null }, undefined],
  [
    { ...about, is: "recordingFailed", isVideo: true, reason: "rejected", startedBy: "1" },
    "Запись видео не началась",
  ],
  [{ ...about, is: "recordingFailed", isVideo: false, reason: "failed", startedBy: "2" }, undefined],
])("of %o the viewer hears: %s", (notice, text) => {
  expect(callNoticeText(notice, view)?.text).toBe(text);
});

beforeEach(() => {
  // The returned function is run by vitest after each test and brings the real clock back.
  vi.useFakeTimers({ now: 1e12 });
  return () => vi.useRealTimers();
});

test("what comes on two topics is told once", () => {
  const tell = () => [isCallNews(about, "muted"), isCallNews(about, "left")];
  expect([...tell(), ...tell()]).toEqual([true, true, false, false]);
  // Exactly 5000 ms later the record no longer counts, as the comparison is strict.
  vi.advanceTimersByTime(5000);
  expect(tell()).toEqual([true, true]);
});

test("whom the service has lost says three times that he is there, and again after he was seen", () => {
  const announce = vi.fn();
  const presence = new ServerPresence({ getViewerId: () => "1", isIn: () => true, announce });
  const hear = (...ids: string[]) => presence.hear(ids.map((id) => ({ id: `user:${id}`, name: "" })));
  // Twelve rosters, five seconds apart: announced at 0, 10 and 20 s, then the limit of three
  // attempts holds.
  for (let second = 0; second < 60; second += 5) {
    hear("2");
    vi.advanceTimersByTime(5000);
  }
  expect(announce).toHaveBeenCalledTimes(3);
  // Being seen clears both the count and the waiting time, so the next roster without him
  // announces at once.
  hear("1", "2");
  hear("2");
  expect(announce).toHaveBeenCalledTimes(4);
});
