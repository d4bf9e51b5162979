import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { readConversation, tellConversation } from "@/entities/conversations/rows";
import { signalThreadMarkedRead } from "@/entities/threads/readSignal";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useChatReadSync } from "./useChatReadSync";

function Chat() {
  useChatReadSync({ teamId: "t", chatId: "c" });
  return null;
}

test("a chat that is read without a line has neither unread messages nor mentions in the list", async () => {
  tellConversation("t:c", { is: "counted", unread: 5, mentions: 2 });
  await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <Chat />
    </QueryClientProvider>,
  );
  signalThreadMarkedRead("c");
  expect(readConversation("t:c")).toMatchObject({ unread: 0, mentions: 0 });
});
