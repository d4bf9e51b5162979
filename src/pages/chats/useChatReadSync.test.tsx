import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { findThread } from "@/entities/team-overview/findThread";
import { parseTeamOverview, type TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { signalThreadMarkedRead } from "@/entities/threads/readSignal";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useChatReadSync } from "./useChatReadSync";

function Chat() {
  useChatReadSync({ teamId: "t", chatId: "c" });
  return null;
}

test("a chat that is read without a line has neither unread messages nor mentions in the list", async () => {
  const client = new QueryClient();
  const key = teamOverviewCache.keys.snapshot({ teamId: "t" });
  const chat = { id: "c", name: "Команда", type: "GROUP_CHAT" };
  const unread = { unread_messages_count: 5, unread_mentions_count: 2 };
  client.setQueryData(key, parseTeamOverview({ data: { chats: [{ ...chat, ...unread }] } }));
  await showOnTestPage(
    <QueryClientProvider client={client}>
      <Chat />
    </QueryClientProvider>,
  );
  signalThreadMarkedRead("c");
  const row = findThread(client.getQueryData<TeamOverviewSnapshot>(key), "c");
  expect(row).toMatchObject({ unreadCount: 0, state: { mentions: 0 } });
});
