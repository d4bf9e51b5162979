import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { useEffect, useEffectEvent } from "react";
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
  /** The last one in view. */
  last?: string;
  /** The end is in view. */
  end?: boolean;
  hasNewer?: boolean;
  anchor?: UnreadAnchor;
  /** The view still has to go to its place. */
  isOpening?: boolean;
}

const anchor: UnreadAnchor = { messageId: "c", index: 2, source: "server", atLoadedEdge: false };
let count: number;

function Chat({ ids, last, end = false, hasNewer = false, anchor, isOpening = false }: Moment) {
  const messages = [...ids].map((id) => {
    const createdAt = id.toLowerCase().charCodeAt(0);
    return toThreadMessageView(sampleMessage({ id, createdAt, authorId: id < "a" ? "me" : "other" }));
  });
  const { newCount, noteInView } = useNewCount({
    ...{ teamId: "t", threadId: "1", viewerId: "me", messages, hasNewer, isAtBottom: end },
    opening: { anchor: anchor ?? null, isBeingRead: !isOpening },
  });
  const report = useEffectEvent(() => noteInView(last));
  useEffect(() => {
    if (last) report();
  }, [last]);
  count = newCount;
  return null;
}

test.each<[string, ...[Moment, number][]]>([
  [
    "what others write while one reads further up",
    [{ ids: "abc", last: "c", end: true }, 0],
    [{ ids: "abc", last: "a" }, 0],
    [{ ids: "abcdEf", last: "a" }, 2],
    [{ ids: "abdEf", last: "a" }, 2],
    [{ ids: "abEf", last: "a" }, 1],
    [{ ids: "abEf", last: "f", end: true }, 0],
  ],
  [
    "what one has missed, from where it no longer fits into the view",
    [{ ids: "ab", last: "b", end: true }, 0],
    [{ ids: "abcde", last: "d" }, 2],
    [{ ids: "abcdef", last: "d" }, 3],
  ],
  [
    "what was unread and stands below the view, until it has been there once",
    [{ ids: "abcdEfgh", last: "h", end: true, anchor, isOpening: true }, 0],
    [{ ids: "abcdEfgh", last: "E", anchor, isOpening: true }, 0],
    [{ ids: "abcdEfgh", last: "E", anchor }, 3],
    [{ ids: "abcdEfgh", last: "g", anchor }, 2],
    [{ ids: "abcdEfgh", last: "a", anchor }, 2],
  ],
  ["what was unread when the chat opened further up", [{ ids: "abcDe", last: "a", anchor }, 2]],
  ["nothing that was read before", [{ ids: "abcDe", last: "a" }, 0], [{ ids: "abcDef", last: "a" }, 1]],
  [
    "what the service counts, where not all is loaded",
    [{ ids: "ab", last: "b", hasNewer: true }, 40],
    [{ ids: "abcd", last: "b" }, 2],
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
