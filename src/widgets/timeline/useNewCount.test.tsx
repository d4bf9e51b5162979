import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useState } from "react";
import { expect, test } from "vitest";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { parseTeamOverview } from "@/entities/team-overview/records";
import { toThreadMessageView } from "@/features/conversation/messageView";
import { sampleMessage } from "@/features/sample-conversation/sampleMessages";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import type { UnreadAnchor } from "./unreadAnchor";
import { useNewCount } from "./useNewCount";

const client = new QueryClient();
client.setQueryData(
  teamOverviewCache.keys.snapshot({ teamId: "t" }),
  parseTeamOverview({ data: { chats: [{ id: "1", name: "Печь", unread_messages_count: 40 }] } }),
);

interface Moment {
  /** A letter for each message, capitals for the reader's own. */
  ids: string;
  /** The end is in view. */
  end?: boolean;
  hasNewer?: boolean;
  anchor?: UnreadAnchor;
}

const anchor: UnreadAnchor = { messageId: "c", index: 2, source: "server", atLoadedEdge: false };
let count: number;

function Chat({ ids, end = false, hasNewer = false, anchor }: Moment) {
  const messages = [...ids].map((id) =>
    toThreadMessageView(sampleMessage({ id, authorId: id === id.toUpperCase() ? "me" : "other" })),
  );
  const [isAtBottom, setAtBottom] = useState(end);
  const { newCount, noteAtBottom } = useNewCount({
    ...{ teamId: "t", threadId: "1", viewerId: "me", messages, hasNewer, isAtBottom },
    opening: { at: "reached", anchor, isBeingRead: true },
  });
  // The list tells it only once it has the new messages.
  const report = useEffectEvent((value: boolean) => {
    setAtBottom(value);
    noteAtBottom(value);
  });
  useEffect(() => report(end), [end]);
  count = newCount;
  return null;
}

test.each<[string, ...[Moment, number][]]>([
  [
    "what others write while one reads further up",
    [{ ids: "ab", end: true }, 0],
    [{ ids: "ab" }, 0],
    [{ ids: "abcDe" }, 2],
    [{ ids: "abDe" }, 1],
    [{ ids: "abDe", end: true }, 0],
  ],
  [
    "what one has missed, from where it no longer fits into the view",
    [{ ids: "ab", end: true }, 0],
    [{ ids: "abc", end: true }, 0],
    [{ ids: "abcde" }, 2],
    [{ ids: "abcdef" }, 3],
  ],
  ["what was unread when the chat opened further up", [{ ids: "abcDe", anchor }, 2]],
  [
    "what the service counts, until the end is reached",
    [{ ids: "ab", hasNewer: true }, 40],
    [{ ids: "abcd" }, 40],
    [{ ids: "abcd", end: true }, 0],
  ],
])("new at the end of a chat is %s", async (_, ...moments) => {
  const page = (moment: Moment) => (
    <QueryClientProvider client={client}>
      <Chat {...moment} />
    </QueryClientProvider>
  );
  const { show } = await showOnTestPage(null);
  for (const [moment, expected] of moments) {
    await show(page(moment));
    expect(count).toBe(expected);
  }
});
