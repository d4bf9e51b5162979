import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { expect, test, vi } from "vitest";
import { fetchCatalogApp, listInstallations } from "@/entities/apps/api";
import { useTeamsStore } from "@/entities/teams/store";
import { activeTeam } from "@/entities/teams/useTeamMutation";
import { serveTests } from "@/shared/lib/testService";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { ownInstallationsOf } from "./installState";
import { useAppPurchaseFlow } from "./useAppPurchaseFlow";

const { control, place, signIn } = serveTests({ apps: true });

const screens: Record<string, ReturnType<typeof useAppPurchaseFlow>> = {};

function Screen({ name }: { name: string }) {
  screens[name] = useAppPurchaseFlow({ onTopUp() {} });
  return null;
}

test("an app that is being launched from the market's list isn't launched again from its page", async () => {
  await signIn();
  await useTeamsStore.getState().init(true);
  await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <Screen name="list" />
      <Screen name="page" />
    </QueryClientProvider>,
  );
  const item = await fetchCatalogApp(activeTeam(), place("app-messenger").id);
  const launchFrom = async (name: string) => {
    await act(async () => screens[name]?.begin(item));
    await act(async () => screens[name]?.confirm());
  };
  const rule = await control("POST", "/rules", { method: "POST", path: "**/install", hold: true });
  await launchFrom("list");
  expect(screens.page?.isLaunching(item)).toBe(true);
  await launchFrom("page");
  await control("POST", `/rules/${(rule as { id: string }).id}/release`);
  await act(() => vi.waitFor(() => expect(screens.page?.isLaunching(item)).toBe(false)));
  const { installations } = await listInstallations(activeTeam());
  expect(ownInstallationsOf(installations, item.id)).toHaveLength(1);
});
