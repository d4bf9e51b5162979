import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test, vi } from "vitest";
import { getCallEntry } from "@/entities/calls/changes";
import { startCallWindowHeartbeat } from "@/shared/lib/callWindow/callPage";
import { useCallWindowRosterMirror } from "./useCallWindowRosterMirror";

function Window() {
  useCallWindowRosterMirror();
  return null;
}

test("other windows show who is in the call window's call, and since when the user is, until it falls silent", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "setInterval", "clearInterval", "Date"] });
  const root = createRoot(document.createElement("div"));
  onTestFinished(() => {
    root.unmount();
    vi.useRealTimers();
  });
  flushSync(() => root.render(<Window />));
  const participants = [{ id: "user:1", name: "Анна", avatarUrl: null, isMuted: true }];
  const roster = { domain: "team" as const, teamId: "1", participants, connectedAt: 1e12 };
  const stop = startCallWindowHeartbeat(() => ({ threadId: "5", kind: "chat", video: false, roster }));
  const shown = { participants, surface: "chat", hasWindowRoster: true, connectedAt: 1e12 };
  await vi.waitFor(() => expect(getCallEntry({ teamId: "1", threadId: "5" })).toMatchObject(shown));
  stop();
  vi.advanceTimersByTime(7500);
  expect(getCallEntry({ teamId: "1", threadId: "5" })).toBeUndefined();
});
