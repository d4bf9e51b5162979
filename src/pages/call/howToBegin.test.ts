// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { callMedia } from "@/shared/lib/call-media/callMedia";
import { noteCallOpening } from "@/shared/lib/callWindow/opening";
import { howToBegin, noteLeaving } from "./howToBegin";

const ADDRESS = { threadId: "7", kind: "chat", join: true, streamId: null, handoff: false } as const;

test.each([
  ["calls again at once", true, "7", 1000, { hasMicrophone: true, hasCamera: false }],
  ["calls again at once, muted as he was", false, "7", 1000, { hasMicrophone: false, hasCamera: false }],
  ["has gone on at another device meanwhile", true, "7", 20_000, undefined],
  ["calls somebody else", false, "8", 1000, undefined],
])(
  "whoever closes the window of his call and %s is heard as before, unless the service knows him there",
  async (_, hasMicrophone, left, ms, choice) => {
    await callMedia.setMicrophoneEnabled(hasMicrophone);
    vi.useFakeTimers();
    noteLeaving(left);
    vi.advanceTimersByTime(ms);
    // Another window has a memory of its own.
    sessionStorage.clear();
    noteCallOpening(location.pathname + location.search);
    expect(howToBegin(ADDRESS)).toEqual({ is: "join", choice });
    vi.useRealTimers();
  },
);
