import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { useTeamsStore } from "@/entities/teams/store";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { WorkspaceSwitcherMenu } from "./WorkspaceSwitcherMenu";

// There is no router on the page: whoever shows the menu decides where a click leads.
test("the menu tells which workspace is chosen, also where there is only one for everybody", async () => {
  vi.stubGlobal("fetch", () => new Promise(() => {}));
  onTestFinished(() => useTeamsStore.getState().reset());
  const list = ["1", "2"].map((id) => ({ id, name: `Тима ${id}`, avatar_url: null }));
  useTeamsStore.setState({ list });
  const chosen = vi.fn();
  const { host } = await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <WorkspaceSwitcherMenu
        activeTeamId="2"
        section="team"
        onSelectTeam={chosen}
        onToggleInbox={() => chosen("inbox")}
        onAddTeam={() => chosen("new")}
        onClose={() => chosen("close")}
      />
    </QueryClientProvider>,
  );
  const pressAll = () =>
    act(async () => {
      for (const button of host.querySelectorAll("button")) button.click();
    });
  expect(host.querySelector("[aria-current]")?.getAttribute("aria-label")).toBe("Тима 2");
  await pressAll();
  await act(async () => useTeamsStore.setState({ list: [], implicitTeam: true }));
  await pressAll();
  expect(chosen.mock.calls.flat()).toEqual(["close", "inbox", "1", "2", "new", "close", "inbox", "default"]);
});
