import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { expect, test, vi } from "vitest";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { parseTeamOverview } from "@/entities/team-overview/records";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useUnreadJumps } from "./useUnreadJumps";

const client = new QueryClient();
const jumpToMessage = vi.fn();
/** A letter for each message. */
let unread = "";
let jumps: ReturnType<typeof useUnreadJumps>;

const meta = {
  thread: { id: "1", teamId: "t" },
  unreadWindow: { findOnlyIds: async () => [...unread].reverse() },
  markMessagesRead: async () => {},
};

/** The unread messages lie outside of what is loaded. */
function Chat() {
  jumps = useUnreadJumps({
    meta: meta as never,
    ...{ messages: [], firstUnreadId: undefined, viewerIds: [], isAtNewest: false, jumpToMessage },
  });
  return null;
}

const setUnread = (ids: string) =>
  act(async () => {
    unread = ids;
    const chats = [{ id: "1", name: "Печь", unread_mentions_count: ids.length }];
    client.setQueryData(
      teamOverviewCache.keys.snapshot({ teamId: "t" }),
      parseTeamOverview({ data: { chats } }),
    );
    await vi.advanceTimersByTimeAsync(1000);
  });

test("who goes back to the mentions that his answer has passed is led on to one that has come since", async () => {
  vi.useFakeTimers();
  await setUnread("ab");
  await showOnTestPage(
    <QueryClientProvider client={client}>
      <Chat />
    </QueryClientProvider>,
  );
  await act(async () => jumps.skipMentions());
  await setUnread("");
  await setUnread("c");
  for (const id of "abc") {
    expect(jumps.mentionCount).toBeGreaterThan(0);
    await act(() => jumps.jumpToMention());
    expect(jumpToMessage).toHaveBeenLastCalledWith(id);
  }
  expect(jumps.mentionCount).toBe(0);
  vi.useRealTimers();
});
