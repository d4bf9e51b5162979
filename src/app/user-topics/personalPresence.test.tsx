import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { MemoryRouter } from "react-router";
import { expect, onTestFinished, test } from "vitest";
import { useTeamOverview } from "@/entities/team-overview/queries";
import { useTeamsStore } from "@/entities/teams/store";
import { usePresenceStore } from "@/entities/users/presenceStore";
import { useViewerStore } from "@/entities/users/viewerStore";
import { useThreadData } from "@/features/conversation/threadData";
import { PersonalThreadDataProvider } from "@/features/personal-conversation/PersonalThreadDataProvider";
import { usePersonalUserRealtime } from "@/features/personal-conversation/usePersonalUserRealtime";
import { setCurrentContour } from "@/shared/config/contours";
import { disconnectGlobalUsersSocket } from "@/shared/lib/realtime/personalSocket";
import { disconnectAllTeamSockets } from "@/shared/lib/realtime/teamSockets";
import { serveTests } from "@/shared/lib/testService";
import { drawUntil, showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useChatHeaderModel } from "@/widgets/chat-header/useChatHeaderModel";
import { MembersPresence } from "@/widgets/thread/MembersPresence";
import { useOverviewFacts } from "./useOverviewFacts";

const { control, place, signIn } = serveTests({ kind: "registry" });

function Services({ teamId }: { teamId: string | null }) {
  useTeamOverview(teamId);
  useOverviewFacts(teamId);
  usePersonalUserRealtime();
  return null;
}

function Subtitle() {
  const { details } = useThreadData(({ about }) => about);
  const viewerId = useThreadData(({ messages }) => messages.viewerId);
  return useChatHeaderModel(details, viewerId, { resource: "chat" })?.subtitle;
}

test.each([
  ["the workspace on screen tells of its members", "Каравай", "был(а) только что"],
  ["the personal space tells of everybody, but not since when", null, ""],
])("a personal chat shows when the other one comes and goes: %s", async (_, workspace, gone) => {
  setCurrentContour("legacy");
  await signIn();
  await Promise.all([useViewerStore.getState().init(), useTeamsStore.getState().init()]);
  onTestFinished(() => {
    disconnectGlobalUsersSocket();
    disconnectAllTeamSockets();
    for (const store of [useTeamsStore, useViewerStore, usePresenceStore]) store.getState().reset();
    setCurrentContour(null);
  });
  const teamId = useTeamsStore.getState().list.find(({ name }) => name === workspace)?.id ?? null;
  useTeamsStore.setState({ activeWorkspaceId: teamId });
  const { host } = await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <MemoryRouter>
        <Services teamId={teamId} />
        <PersonalThreadDataProvider chatId={place("kira-chat").id}>
          <MembersPresence />
          <Subtitle />
        </PersonalThreadDataProvider>
      </MemoryRouter>
    </QueryClientProvider>,
  );
  const setOnline = (is_online: boolean) =>
    act(async () => void (await control("PUT", "/as/kira/presence", { is_online })));
  await setOnline(true);
  await drawUntil(() => expect(host.textContent).toBe("онлайн"));
  await setOnline(false);
  await drawUntil(() => expect(host.textContent).toBe(gone));
  await setOnline(true);
  await drawUntil(() => expect(host.textContent).toBe("онлайн"));
});
