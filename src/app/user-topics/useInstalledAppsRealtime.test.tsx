import { QueryClientProvider } from "@tanstack/react-query";
import { act, useState } from "react";
import { expect, test } from "vitest";
import { useInstallationWake } from "@/entities/apps/useInstallationWake";
import { queryClient } from "@/shared/lib/query/queryClient";
import { serveTests } from "@/shared/lib/testService";
import { drawUntil, showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useInstalledAppsRealtime } from "./useInstalledAppsRealtime";

const TEAM_ID = "default";
const { control, place, signIn } = serveTests();

let listen = () => {};
function SleepingApp() {
  const [enabled, setEnabled] = useState(false);
  listen = () => setEnabled(true);
  useInstalledAppsRealtime({ teamId: TEAM_ID, enabled });
  return useInstallationWake(TEAM_ID, place("sleeper").id).status;
}

test("an app opens that has woken before the page could hear of it", async () => {
  await signIn();
  const { host } = await showOnTestPage(
    <QueryClientProvider client={queryClient}>
      <SleepingApp />
    </QueryClientProvider>,
  );
  await drawUntil(() => expect(host.textContent).toBe("waking"));
  await control("POST", "/apps/sleeper", { do: "wake_done" });
  act(listen);
  await drawUntil(() => expect(host.textContent).toBe("awake"));
});
