/*
 * Pins an app through the mounted hook and reads the resulting order of apps back from the store,
 * once with a partial list of installed apps and once with a whole one. The query cache and the
 * store are filled before the component mounts, and `rail` carries the hook's latest result out of
 * the render to the test.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { expect, test } from "vitest";
import { installedAppsCache } from "@/entities/apps/cache";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { type AppsLayout, appsOfLayout } from "./model";
import { useAppsLayoutStore } from "./store";
import { useRailLayout } from "./useRailLayout";

const layout: AppsLayout = [
  { type: "app", id: "x", pinned: true },
  { type: "stack", id: "s", name: "", apps: ["a", "b"] },
];

let rail: ReturnType<typeof useRailLayout> | undefined;
function Rail() {
  // "x" and "b" are known from the layout alone, so they are the ones that stay or go.
  rail = useRailLayout(["a", "c"]);
  return null;
}

test.each([
  ["keep their places while the list isn't whole", true, ["x", "c", "a", "b"]],
  ["leave them when it is", false, ["c", "a"]],
])("apps that aren't listed %s", async (_, isPartial, apps) => {
  const client = new QueryClient();
  const list = installedAppsCache.mergeInstalled(client, { installations: [], isPartial });
  client.setQueryData(installedAppsCache.keys.installed, list);
  useAppsLayoutStore.setState({ layout });
  await showOnTestPage(
    <QueryClientProvider client={client}>
      <Rail />
    </QueryClientProvider>,
  );
  act(() => rail?.actions.pin({ kind: "app", id: "c" }));
  expect(appsOfLayout(useAppsLayoutStore.getState().layout ?? [])).toEqual(apps);
});
