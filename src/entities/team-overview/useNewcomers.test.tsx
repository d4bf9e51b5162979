import { QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { teamCache } from "@/entities/teams/cache";
import { queryClient } from "@/shared/lib/query/queryClient";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { teamOverviewCache } from "./cache";
import { parseTeamOverview } from "./records";
import { useNewcomers } from "./useNewcomers";

const TEAM = "t1";
const join = (...ids: string[]) =>
  queryClient.setQueryData(teamCache.keys.team(TEAM), { members: ids.map((id) => ({ id })) });
const load = (...uuids: string[]) =>
  queryClient.setQueryData(
    teamOverviewCache.keys.snapshot({ teamId: TEAM }),
    parseTeamOverview({ data: { users: uuids.map((uuid, index) => ({ id: index + 1, uuid })) } }),
  );

function List() {
  useNewcomers(TEAM);
  return null;
}

test("who joins while the overview with another newcomer is on its way is asked for, too", async () => {
  onTestFinished(() => queryClient.clear());
  const refetch = vi.spyOn(teamOverviewCache, "refetchSoon").mockReturnValue();
  join("anna");
  load("anna");
  await showOnTestPage(
    <QueryClientProvider client={queryClient}>
      <List />
    </QueryClientProvider>,
  );
  expect(refetch).not.toHaveBeenCalled();
  const asked = (times: number) => act(() => vi.waitFor(() => expect(refetch).toHaveBeenCalledTimes(times)));
  join("anna", "vera");
  await asked(1);
  load("anna", "vera");
  join("anna", "vera", "boris");
  await asked(2);
});
