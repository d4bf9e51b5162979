import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { MemoryRouter } from "react-router";
import { expect, test, vi } from "vitest";
import { useDeleteBridgeRequestStore } from "@/entities/bridges/stores";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { parseTeamOverview } from "@/entities/team-overview/records";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { BridgeFarewells } from "./BridgeFarewells";

test("a bridge that couldn't be deleted is back in the sidebar with its dialogs, though nothing can be loaded", async () => {
  provideTestToken();
  vi.stubGlobal("fetch", async () => new Response("{}", { status: 403 }));
  const client = new QueryClient();
  const key = teamOverviewCache.keys.snapshot({ teamId: "default" });
  const overview = parseTeamOverview({
    data: {
      bridges: [{ id: "b1", name: "Почта" }],
      bridge_threads: [{ thread_id: "d1", bridge_id: "b1", external_thread_id: "letter" }],
    },
  });
  client.setQueryData(key, overview);
  await showOnTestPage(
    <QueryClientProvider client={client}>
      <MemoryRouter>
        <BridgeFarewells />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  const pending = { teamId: "default", bridgeId: "b1", title: "Почта" };
  await act(async () => useDeleteBridgeRequestStore.setState({ pending }));
  const buttons = [...document.querySelectorAll<HTMLElement>("[role=alertdialog] button")];
  await act(async () => buttons.find(({ textContent }) => textContent === "Удалить")?.click());
  await vi.waitFor(() => expect(document.body.textContent).toContain("Удалить мост может только"));
  expect(client.getQueryData(key)).toEqual(overview);
});
