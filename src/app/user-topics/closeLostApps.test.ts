import { QueryClient, QueryObserver } from "@tanstack/react-query";
import { expect, onTestFinished, test } from "vitest";
import { installedAppsCache } from "@/entities/apps/cache";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import type { Installation } from "@/entities/apps/records";
import { useTeamsStore } from "@/entities/teams/store";
import { closeLostApps } from "./closeLostApps";

const apps = (...ids: string[]) => ids.map((id) => ({ id }) as Installation);

test.each([
  ["an app that was removed closes", ["b"], false, ["b", "elsewhere"]],
  ["a list that lacks some servers closes none", ["b"], true, ["a", "b", "elsewhere"]],
])("%s", async (_, listed, isPartial, left) => {
  const client = new QueryClient();
  const queryKey = installedAppsCache.keys.installed;
  client.setQueryData(queryKey, { installations: apps("a", "b"), wholeOn: null });
  useTeamsStore.setState({ activeWorkspaceId: "t" });
  const { open } = useOpenAppStore.getState();
  for (const appId of ["a", "b", "elsewhere"]) {
    open({ appId, teamId: appId === "elsewhere" ? "other" : "t", title: "", url: "", view: "app" });
  }
  const queryFn = () =>
    installedAppsCache.mergeInstalled(client, { installations: apps(...listed), isPartial });
  const stop = new QueryObserver(client, { queryKey, queryFn, staleTime: 60_000 }).subscribe(() => {});
  onTestFinished(() => {
    stop();
    useOpenAppStore.setState({ target: null, live: [] });
    useTeamsStore.getState().reset();
  });

  await closeLostApps(client, "t");
  expect(useOpenAppStore.getState().live.map(({ appId }) => appId)).toEqual(left);
});
