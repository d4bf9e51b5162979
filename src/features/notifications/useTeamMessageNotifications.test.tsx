import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { afterEach, expect, test, vi } from "vitest";
import { useTeamSocketTopic } from "@/shared/lib/realtime/useTeamSocketTopic";
import { teamTokenKey } from "@/shared/lib/session/useTeamTokenQuery";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { dismissThreadNotifications } from "./presenter";
import { useTeamMessageNotifications } from "./useTeamMessageNotifications";

vi.mock("@/shared/lib/realtime/useTeamSocketTopic");
afterEach(() => vi.useRealTimers());

function Screen() {
  useTeamMessageNotifications("1");
  return null;
}

test("the last message that was missed during a break is told, unless it was read elsewhere", async () => {
  const connection = {
    isTopicReady: true,
    joinCount: 2,
    deliveryGapCount: 0,
    error: null,
    pushEvent: vi.fn(),
  };
  const subscribe = vi.mocked(useTeamSocketTopic).mockReturnValue(connection);
  const notify = vi.fn();
  vi.stubGlobal("Notification", Object.assign(notify, { permission: "granted" }));
  const client = new QueryClient();
  client.setQueryData(teamTokenKey("1"), "token");
  await showOnTestPage(
    <QueryClientProvider client={client}>
      <Screen />
    </QueryClientProvider>,
  );

  vi.useFakeTimers();
  const replay = (id: string, text: string, threadId = 6) =>
    subscribe.mock.lastCall?.[0].onMessage?.({
      topic: "team:user",
      event: "toast_notification",
      payload: {
        thread: { id: threadId, title: "Обеды", type: "GROUP_CHAT" },
        message: { id, text, author: { user_id: 2, user_name: "Борис" } },
      },
      replay: true,
    });
  replay("m1", "Прочитано");
  void dismissThreadNotifications(["6"], { markRead: false });
  await vi.runAllTimersAsync();
  expect(notify).not.toHaveBeenCalled();

  replay("m2", "Раньше");
  replay("m3", "Привет");
  replay("m4", "Прочитано", 7);
  void dismissThreadNotifications(["7"], { markRead: false });
  await vi.runAllTimersAsync();
  expect(notify.mock.calls).toEqual([["Борис · Обеды", expect.objectContaining({ body: "Привет" })]]);
});
