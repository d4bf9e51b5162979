import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { afterEach, expect, test, vi } from "vitest";
import { useTeamSocketTopic } from "@/shared/lib/realtime/useTeamSocketTopic";
import { teamTokenKey } from "@/shared/lib/session/useTeamTokenQuery";
import { playNotificationSound } from "@/shared/lib/sounds/notificationSound";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { dismissThreadNotifications } from "./presenter";
import { useTeamMessageNotifications } from "./useTeamMessageNotifications";

vi.mock("@/shared/lib/realtime/useTeamSocketTopic");
vi.mock("@/shared/lib/sounds/notificationSound");
afterEach(() => vi.useRealTimers());

function Screen() {
  useTeamMessageNotifications("1");
  return null;
}

async function listen(notify: () => void) {
  const connection = {
    isTopicReady: true,
    joinCount: 2,
    deliveryGapCount: 0,
    error: null,
    pushEvent: vi.fn(),
  };
  const subscribe = vi.mocked(useTeamSocketTopic).mockReturnValue(connection);
  vi.stubGlobal("Notification", Object.assign(notify, { permission: "granted" }));
  const client = new QueryClient();
  client.setQueryData(teamTokenKey("1"), "token");
  await showOnTestPage(
    <QueryClientProvider client={client}>
      <Screen />
    </QueryClientProvider>,
  );
  return (id: string, text: string, { threadId = 6, replay }: { threadId?: number; replay?: true } = {}) =>
    subscribe.mock.lastCall?.[0].onMessage?.({
      topic: "team:user",
      event: "toast_notification",
      payload: {
        thread: { id: threadId, title: "Обеды", type: "GROUP_CHAT" },
        message: { id, text, author: { user_id: 2, user_name: "Борис" } },
      },
      replay,
    });
}

test("a phone that lets no page show a notice can still be heard", async () => {
  const tell = await listen(() => {
    throw new TypeError("Illegal constructor");
  });
  tell("m0", "Привет");
  await vi.waitFor(() => expect(playNotificationSound).toHaveBeenCalledWith("received"));
});

test("the last message that was missed during a break is told, unless it was read elsewhere", async () => {
  const notify = vi.fn();
  const tell = await listen(notify);
  vi.useFakeTimers();
  const replay = (id: string, text: string, threadId?: number) => tell(id, text, { threadId, replay: true });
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
