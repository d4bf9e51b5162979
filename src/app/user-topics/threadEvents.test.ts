// @vitest-environment jsdom
import { QueryClient, type QueryKey } from "@tanstack/react-query";
import { beforeEach, expect, test, vi } from "vitest";
import { boardThreadsCache } from "@/entities/streams/boardThreadsCache";
import { streamPinnedThreadsCache } from "@/entities/streams/pinned";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { parseTeamOverview } from "@/entities/team-overview/records";
import { useRecentSurfacesStore } from "@/features/recent-surfaces/store";
import { parseRecentSurface } from "@/features/recent-surfaces/surfaces";
import { cancelRefetches } from "@/shared/lib/query/refetchSoon";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { HeldStreamCounts } from "./HeldStreamCounts";
import type { UserTopic } from "./userTopic";
import { applyUserTopicEvent } from "./userTopicEvents";

const TEAM = { teamId: "t" };

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  return () => {
    cancelRefetches();
    vi.useRealTimers();
  };
});

test("a renamed chat gets its new name wherever it is listed, and among the recent places", async () => {
  provideTestToken();
  vi.stubGlobal("fetch", async () => Response.json({ data: { id: "5", title: "Смета" } }));
  const client = new QueryClient();
  const heldCounts = new HeldStreamCounts(() => {});
  const topic: UserTopic = { client, ...TEAM, scope: "streams", viewerIds: [], heldCounts };
  const recent = useRecentSurfacesStore.getState();
  const surface = parseRecentSurface("/teams/4/chats/5");
  recent.bind("anna");
  if (surface) recent.record(surface, "Отчёт");

  const pinsOf = (streamId: string) => streamPinnedThreadsCache.keys.list({ ...TEAM, streamId });
  const overview = teamOverviewCache.keys.snapshot(TEAM);
  const board = boardThreadsCache.keys.list({ ...TEAM, streamId: "4", view: "kanban" });
  client.setQueryData(overview, parseTeamOverview({ data: {} }));
  client.setQueryData(board, { pages: [], pageParams: [] });
  for (const stream of ["4", "6"]) client.setQueryData(pinsOf(stream), [{ id: "5", title: "Отчёт" }]);
  client.setQueryData(pinsOf("7"), [{ id: "8", title: "План" }]);

  applyUserTopicEvent(topic, "user_thread_message_added", {
    thread_id: "5",
    stream_id: "4",
    thread_type: "STREAM_THREAD",
    message: { id: "m", type: "thread_title_updated", author: { user_id: "kira" } },
  });
  await vi.advanceTimersByTimeAsync(2000);
  const isAskedAnew = (key: QueryKey) => client.getQueryState(key)?.isInvalidated;
  expect([overview, board, pinsOf("4"), pinsOf("6")].map(isAskedAnew)).toEqual([true, true, true, true]);
  expect(isAskedAnew(pinsOf("7"))).toBe(false);
  await vi.waitFor(() => expect(useRecentSurfacesStore.getState().list[0]?.title).toBe("Смета"));
});
