// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { beforeEach, expect, test, vi } from "vitest";
import { registerOpenThread } from "@/entities/conversations/openThreads";
import { forgetConversations, readConversation } from "@/entities/conversations/rows";
import { useThreadDraftsStore } from "@/entities/drafts/store";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { parseTeamOverview, type TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { followAnswers } from "@/features/sidebar-items/answeredRows";
import { isThreadMuted } from "@/features/thread-messages/threadAlerts";
import { outsideDialogKey } from "@/shared/lib/addresses/bridgeDialogs";
import { appToast } from "@/shared/lib/toast";
import { HeldStreamCounts } from "./HeldStreamCounts";
import type { UserTopic } from "./userTopic";
import { applyUserTopicEvent } from "./userTopicEvents";

const KEY = teamOverviewCache.keys.snapshot({ teamId: "t" });
let topic: UserTopic;

beforeEach(() => {
  const client = new QueryClient();
  followAnswers(client);
  const bridges = [{ id: "b", name: "Почта", role: "ADMIN", unread_messages_count: 3 }];
  const bridge_threads = [
    { thread_id: "d", bridge_id: "b", external_thread_id: "Anna@x", unread_messages_count: 1 },
  ];
  client.setQueryData(KEY, parseTeamOverview({ data: { bridges, bridge_threads } }));
  const heldCounts = new HeldStreamCounts(() => {});
  topic = { client, teamId: "t", scope: "streams", viewerIds: ["me"], heldCounts };
  return forgetConversations;
});

const rowIds = ["b", outsideDialogKey("b", "Anna@x")];
const unread = () => rowIds.map((id) => readConversation(`t:${id}`).unread);
const came = { bridge_id: "B", external_thread_id: "Anna@x" };
const counts = { unread_messages_count: 2, bridge_unread_messages_count: 4 };

test("every list counts what comes to a bridge, but not what the viewer is looking at", () => {
  expect(unread()).toEqual([3, 1]);
  applyUserTopicEvent(topic, "bridge_unread_changed", { ...came, ...counts });
  expect(unread()).toEqual([4, 2]);
  const close = registerOpenThread(outsideDialogKey("b", "anna@x"));
  applyUserTopicEvent(topic, "bridge_unread_changed", { ...came, ...counts });
  expect(unread()).toEqual([2, 0]);
  close();
});

test("muting a bridge is no muting of a chat", () => {
  const until = Date.now() + 60_000;
  applyUserTopicEvent(topic, "notifications_updated", { bridge_id: "b", muted_until_date: until });
  expect(topic.client.getQueryData<TeamOverviewSnapshot>(KEY)?.bridges[0]?.mutedUntil).toBe(until);
  const isMuted = (bridgeId: string) =>
    isThreadMuted(topic.client, {
      teamId: "t",
      streamId: null,
      resource: "bridge_dialog",
      threadId: outsideDialogKey(bridgeId, "x"),
    });
  expect(["b", "other"].map(isMuted)).toEqual([true, false]);
});

test("a bridge that the viewer was taken out of goes with its dialogs, and is named once, above what he wrote there", () => {
  const told: string[] = [];
  vi.spyOn(appToast, "info").mockImplementation((text) => void told.push(text));
  vi.spyOn(appToast, "withAction").mockImplementation((_, text) => told.push(text));
  const { setDraft } = useThreadDraftsStore.getState();
  for (const dialogId of ["Anna@x", "Boris@x"]) setDraft("t", outsideDialogKey("b", dialogId), "Добрый день");
  const change = { bridge_id: "b", role: null };
  applyUserTopicEvent(topic, "bridge_membership_changed", { bridge_id: "b" });
  applyUserTopicEvent(topic, "bridge_membership_changed", change);
  applyUserTopicEvent(topic, "bridge_membership_changed", change);
  const overview = topic.client.getQueryData<TeamOverviewSnapshot>(KEY);
  expect(overview).toMatchObject({ bridges: [], bridgeThreads: [] });
  expect(told).toEqual(["Черновик сохранён", "Вы больше не участник моста «Почта»"]);
});
