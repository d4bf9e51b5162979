/*
 * Checks when a call pauses the media player, with a fake controller whose `pause` is counted. The
 * call goes through three states in order: others talk, the viewer has its window, the
 * participants are gone.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { expect, test, vi } from "vitest";
import { changeCall, startCall } from "@/entities/calls/changes";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { type MediaTrack, useThreadMediaPlayerStore } from "./mediaPlayerStore";
import { usePauseForCalls } from "./usePauseForCalls";

function Page() {
  usePauseForCalls();
  return null;
}

test("what plays pauses when one enters a call, not while others talk, and may be played on in it", async () => {
  const player = useThreadMediaPlayerStore.getState();
  const pause = vi.fn();
  player.openTrack({ key: "voice" } as MediaTrack);
  player.attachController({ play: vi.fn(), pause, seek: vi.fn(), setRate: vi.fn() });
  // Something has to be playing before the call starts, or there would be nothing to pause.
  player.reportPlaying(true);
  await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <Page />
    </QueryClientProvider>,
  );
  const call = { teamId: "team", threadId: "5" };
  const kira = { id: "user:2", name: "Кира" };
  await act(async () => startCall({ ...call, domain: "team", participants: [kira] }));
  expect(pause).not.toHaveBeenCalled();
  // By the window of the call.
  await act(async () => changeCall(call, { hasWindowRoster: true }));
  // The count stays at one through the next change as well: a call already entered doesn't pause
  // again when its participants change.
  expect(pause).toHaveBeenCalledOnce();
  await act(async () => changeCall(call, { participants: [] }));
  expect(pause).toHaveBeenCalledOnce();
});
