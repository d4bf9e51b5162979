import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { describe, expect, onTestFinished, test } from "vitest";
import { useTeamOverview } from "@/entities/team-overview/queries";
import { useTeamsStore } from "@/entities/teams/store";
import { useViewerStore } from "@/entities/users/viewerStore";
import { setCurrentContour } from "@/shared/config/contours";
import { serveTests } from "@/shared/lib/testService";
import { drawUntil, showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useViewerProfileFromOverview } from "./useViewerProfileFromOverview";

function Workspace() {
  const teamId = useTeamsStore((state) => state.activeWorkspaceId);
  useTeamOverview(teamId);
  useViewerProfileFromOverview(teamId);
  return null;
}

const viewer = () => useViewerStore.getState().viewer;

describe.each([
  ["fixed", null],
  ["registry", "legacy"],
] as const)("in a world of the kind %s", (kind, contour) => {
  const { control, place, signIn } = serveTests({ kind });

  test("the viewer's name and picture follow those of his other device, and a name that he saves here stays", async () => {
    setCurrentContour(contour);
    await signIn();
    await Promise.all([useViewerStore.getState().init(), useTeamsStore.getState().init()]);
    onTestFinished(() => {
      for (const store of [useTeamsStore, useViewerStore]) store.getState().reset();
      setCurrentContour(null);
    });
    const client = new QueryClient();
    await showOnTestPage(
      <QueryClientProvider client={client}>
        <Workspace />
      </QueryClientProvider>,
    );
    const loadWorkspace = () => act(() => client.invalidateQueries({ queryKey: ["team-overview"] }));
    await drawUntil(() => expect(viewer()?.name).toBe("Анна"));

    expect(viewer()?.avatarUrl).toBeTruthy();
    const profile = kind === "fixed" ? `client-api/users/${place("owner").id}` : "auth-api/user";
    await control("PATCH", `/as/owner/${profile}`, { name: "Анна Кузнецова", remove_avatar: true });
    await loadWorkspace();
    await drawUntil(() => expect(viewer()).toMatchObject({ name: "Анна Кузнецова" }));
    expect(viewer()?.avatarUrl).toBeFalsy();

    act(() => useViewerStore.getState().setName("Аня"));
    await loadWorkspace();
    expect(viewer()?.name).toBe("Аня");
  });
});
