import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { expect, onTestFinished, test, vi } from "vitest";
import { teamMembersStore } from "@/entities/team-overview/membersStore";
import { useViewerStore } from "@/entities/users/viewerStore";
import { setCurrentContour } from "@/shared/config/contours";
import { disconnectAllTeamSockets } from "@/shared/lib/realtime/teamSockets";
import { serveTests } from "@/shared/lib/testService";
import { drawUntil, showOnTestPage } from "@/shared/ui/showOnTestPage";
import { CallWindowPage } from "./CallWindowPage";

const shown = vi.hoisted(() => vi.fn<(viewerId: string) => null>(() => null));
vi.mock("./CallWindow", () => ({ CallWindow: ({ viewerId }: { viewerId: string }) => shown(viewerId) }));

const { place, signIn } = serveTests({ kind: "registry" });

test("the call's window knows its user by the number that calls name him by, from the first picture on", async () => {
  setCurrentContour("legacy");
  await signIn();
  await useViewerStore.getState().init();
  history.replaceState(null, "", `/call.html?team=default&thread=${place("team").id}&kind=chat`);
  onTestFinished(() => {
    disconnectAllTeamSockets();
    setCurrentContour(null);
  });
  await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <CallWindowPage />
    </QueryClientProvider>,
  );
  await drawUntil(() => expect(shown).toHaveBeenCalled());
  const member = teamMembersStore.getState().resolveMember(place("owner").id);
  expect(member?.id).not.toBe(place("owner").id);
  expect([...new Set(shown.mock.calls.flat())]).toEqual([member?.id]);
});
