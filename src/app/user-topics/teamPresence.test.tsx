import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { parseTeamOverview } from "@/entities/team-overview/records";
import { usePresenceStore } from "@/entities/users/presenceStore";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { parseOnlineUsers, useSeedPresenceFromOverview } from "./teamPresence";

test.each([
  [{ user_ids: [5, " ", "ABC", 0, -3, 1.5, 2 ** 53] }, ["5", "abc"]],
  [{ user_ids: [] }, []],
  [{ user_ids: null }, null],
  [{}, null],
])("who is online according to %j", (payload, online) => {
  expect(parseOnlineUsers(payload)).toEqual(online);
});

function Page() {
  useSeedPresenceFromOverview("5");
  return null;
}

test.each([
  ["tells that everybody has gone", [{ id: 1, is_online: false }, { id: 2 }], []],
  ["doesn't tell who is there", [{ id: 1 }, { id: 2 }], ["1"]],
])("who was online while the list of people %s", async (_, users, online) => {
  usePresenceStore.getState().applySnapshot(["1"]);
  const client = new QueryClient({ defaultOptions: { queries: { staleTime: Number.POSITIVE_INFINITY } } });
  const overview = parseTeamOverview({ data: { users } });
  client.setQueryData(teamOverviewCache.keys.snapshot({ teamId: "5" }), overview);
  await showOnTestPage(
    <QueryClientProvider client={client}>
      <Page />
    </QueryClientProvider>,
  );
  expect([...usePresenceStore.getState().online]).toEqual(online);
});
