import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import { forgetConversations } from "@/entities/conversations/rows";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { parseTeamOverview } from "@/entities/team-overview/records";
import { sampleMessage } from "@/features/sample-conversation/sampleMessages";
import { SampleThread } from "@/features/sample-conversation/sampleThread";
import { followAnswers } from "@/features/sidebar-items/answeredRows";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import type { UnreadAnchor } from "./unreadAnchor";
import { useOpenAtUnreadAnchor } from "./useOpenAtUnreadAnchor";

/** The reader goes nowhere else. */
const NEVER = new AbortController().signal;

/** A chat of which only the newest messages are loaded, all of them unread. */
function openChat(unreadCount: number, { isFetching = false } = {}) {
  const client = new QueryClient();
  followAnswers(client);
  const chat = {
    id: 5,
    type: "GROUP_CHAT",
    unread_messages_count: unreadCount,
    last_read_message_id: "read",
    unread_cursor: "cursor",
  };
  client.setQueryData(
    teamOverviewCache.keys.snapshot({ teamId: "1" }),
    parseTeamOverview({ data: { chats: [chat] } }),
  );
  const openAtUnread = vi.fn(async () => true);
  const onLoadMore = vi.fn(async () => {});
  const seen: Seen = {};
  const draw = (...ids: string[]) => (
    <QueryClientProvider client={client}>
      <Opening
        ids={ids}
        seen={seen}
        isFetching={isFetching}
        openAtUnread={openAtUnread}
        onLoadMore={onLoadMore}
      />
    </QueryClientProvider>
  );
  return { draw, seen, openAtUnread, onLoadMore };
}

interface Seen {
  anchor?: UnreadAnchor | null;
}

interface OpeningProps {
  ids: string[];
  seen: Seen;
  isFetching: boolean;
  openAtUnread: () => Promise<boolean>;
  onLoadMore: () => Promise<void>;
}

/** What has no row. */
const isHidden = (id: string) => id.startsWith("copy");

function Opening({ ids, seen, isFetching, openAtUnread, onLoadMore }: OpeningProps) {
  const list = ids.map((id) => sampleMessage({ id }));
  ({ anchor: seen.anchor } = useOpenAtUnreadAnchor({
    threadId: "5",
    teamId: "1",
    viewerId: "1",
    messages: list.filter(({ id }) => !isHidden(id)),
    loaded: { list, loadedAt: Number.POSITIVE_INFINITY },
    isFetching,
    isLoaded: true,
    canLoadMore: true,
    isLoadingMore: false,
    opensElsewhere: false,
    onLoadMore,
    unreadWindow: { openAtUnread },
    startMove: () => NEVER,
  }));
  return null;
}

test("far back, the service opens the conversation at the first unread message", async () => {
  const { draw, seen, openAtUnread, onLoadMore } = openChat(200);
  const { show } = await showOnTestPage(draw("x", "y"));
  expect(openAtUnread).toHaveBeenCalledExactlyOnceWith("cursor", NEVER);
  await show(draw("read", "first", "x"));
  expect(seen.anchor?.messageId).toBe("first");
  expect(onLoadMore.mock.calls.length).toBeLessThan(2);
});

test("not so far back, older pages are loaded until it is there, but not for ever", async () => {
  const { draw, seen, openAtUnread, onLoadMore } = openChat(100);
  const { show } = await showOnTestPage(draw("p0"));
  for (let page = 1; page < 9; page++) await show(draw(`p${page}`));
  expect(openAtUnread).not.toHaveBeenCalled();
  expect(onLoadMore).toHaveBeenCalledTimes(6);
  expect(seen.anchor).toMatchObject({ source: "server", atLoadedEdge: true });
});

test("without a line, a conversation opens at once at the first unread message that is there", async () => {
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  const { draw, seen } = openChat(2, { isFetching: true });
  await showOnTestPage(draw("read", "first", "x"));
  expect(seen.anchor?.messageId).toBe("first");
});

test("nothing more is waited for when all that is unread came without rows", async () => {
  const { draw, seen } = openChat(2);
  const { show } = await showOnTestPage(draw("read", "copy 1"));
  expect(seen.anchor).toBeUndefined();
  await show(draw("read", "copy 1", "copy 2"));
  expect(seen.anchor).toBeNull();
});

test("a dialog of which only the number of unread messages is known waits until that is told", async () => {
  forgetConversations();
  const seen: Seen = {};
  const draw = (unreadCount: number | null) => (
    <SampleThread about={{ id: "5", unreadCount }}>
      <Opening
        ids={["old", "first", "x"]}
        seen={seen}
        isFetching={false}
        openAtUnread={async () => true}
        onLoadMore={async () => {}}
      />
    </SampleThread>
  );
  const { show } = await showOnTestPage(draw(null));
  expect(seen.anchor).toBeUndefined();
  await show(draw(2));
  expect(seen.anchor?.messageId).toBe("first");
});
