import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { MemoryRouter, useLocation } from "react-router";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { fetchTeams } from "@/entities/teams/api";
import type { TeamListEntry } from "@/entities/teams/records";
import { useTeamsStore } from "@/entities/teams/store";
import { setCurrentContour } from "@/shared/config/contours";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useWorkspaceChanges } from "./useWorkspaceChanges";

vi.mock("@/entities/teams/api");
beforeAll(() => setCurrentContour("legacy"));
afterAll(() => setCurrentContour(null));

function Screen() {
  useWorkspaceChanges();
  return useLocation().pathname;
}

test("who has gone on to a chat of another workspace stays there while the list is loaded, unless that is lost", async () => {
  const teams = ["1", "2", "3"].map((id) => ({ id, name: id }) as TeamListEntry);
  useTeamsStore.setState({ list: teams.slice(0, 2), activeWorkspaceId: "1", initialized: true });
  const { host } = await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <MemoryRouter initialEntries={["/chats/5"]}>
        <Screen />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  const lookAgain = (list: TeamListEntry[]) =>
    act(async () => {
      vi.mocked(fetchTeams)
        .mockResolvedValueOnce(list)
        .mockImplementationOnce(async () => {
          useTeamsStore.getState().setActiveWorkspaceId("2");
          return list;
        });
      window.dispatchEvent(new Event("focus"));
    });
  await lookAgain(teams);
  expect(useTeamsStore.getState().list).toHaveLength(3);
  expect(host.textContent).toBe("/chats/5");

  await lookAgain(teams.slice(2));
  expect(host.textContent).toBe("/");
});
