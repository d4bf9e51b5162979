import { QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { useViewerStore } from "@/entities/users/viewerStore";
import { queryClient } from "@/shared/lib/query/queryClient";
import type { PersonId } from "@/shared/lib/wire/ids";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { teamOverviewCache } from "./cache";
import { parseTeamOverview } from "./records";
import { useViewerIn, viewerIn } from "./viewerIn";

const ANNA = "aaaaaaaa-0000-4000-8000-000000000001" as PersonId;
const BORIS = "bbbbbbbb-0000-4000-8000-000000000002";

const load = (teamId: string, uuids: string[]) =>
  queryClient.setQueryData(
    teamOverviewCache.keys.snapshot({ teamId }),
    parseTeamOverview({ data: { users: uuids.map((uuid, index) => ({ id: index + 1, uuid })) } }),
  );

let seen: unknown;
function Screen() {
  seen = ["first", "other", ""].map(useViewerIn);
  return null;
}

test("the viewer has another number in each workspace, whichever was looked at last", async () => {
  onTestFinished(() => {
    queryClient.clear();
    useViewerStore.getState().reset();
  });
  useViewerStore.setState({ viewer: { uuid: ANNA, name: "Анна", authMethods: [] } });
  load("first", [ANNA, BORIS]);
  await showOnTestPage(
    <QueryClientProvider client={queryClient}>
      <Screen />
    </QueryClientProvider>,
  );
  expect(seen).toEqual(["1", ANNA, ANNA]);
  load("other", [BORIS, ANNA]);
  await act(() => vi.waitFor(() => expect(seen).toEqual(["1", "2", ANNA])));
  expect(["first", "other", ""].map(viewerIn)).toEqual(seen);
});
