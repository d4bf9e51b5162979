import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createRoot } from "react-dom/client";
import { MemoryRouter, useLocation } from "react-router";
import { expect, onTestFinished, test, vi } from "vitest";
import { useTeamsStore } from "@/entities/teams/store";
import { bridgeDialogPath } from "@/shared/lib/routes/paths";
import { serveTests } from "@/shared/lib/testService";
import { appToast } from "@/shared/lib/toast";
import type { RelationEntry } from "./relationEntry";
import { useRelationThreadOpeners } from "./useRelationThreadOpeners";
import { useThreadNeighbourRelations } from "./useThreadNeighbourRelations";

const { place, signIn } = serveTests();

let relations: readonly RelationEntry[] | undefined;
let openRelated: (threadId: string) => void;
let openUnrelated: (threadId: string) => void;
let path: string;

function Screen() {
  const { id: threadId, stream_id: resolvedStreamId } = place("related");
  const seen = { teamId: "default", threadId, resolvedStreamId, canViewRelations: true, isReady: true };
  relations = useThreadNeighbourRelations(seen).list;
  openRelated = useRelationThreadOpeners(relations ?? []).onOpenRelationThread;
  openUnrelated = useRelationThreadOpeners([]).onOpenRelationThread;
  path = useLocation().pathname;
  return null;
}

test("a mentioned dialog opens in its bridge, and one that is unknown here leaves the chat open", async () => {
  await signIn();
  useTeamsStore.setState({ activeWorkspaceId: "default" });
  const root = createRoot(document.createElement("div"));
  onTestFinished(() => root.unmount());
  root.render(
    <QueryClientProvider client={new QueryClient()}>
      <MemoryRouter initialEntries={["/here"]}>
        <Screen />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  const findDialog = () => relations?.find(({ kind }) => kind === "bridge_dialog");
  await vi.waitFor(() => expect(findDialog()).toBeDefined());
  const { id = "", bridge, externalThreadId } = findDialog() ?? {};

  const tell = vi.spyOn(appToast, "error");
  openUnrelated(id);
  await vi.waitFor(() => expect(tell).toHaveBeenCalledExactlyOnceWith("Чат недоступен"));
  expect(path).toBe("/here");
  openRelated(id);
  await vi.waitFor(() => expect(path).toBe(bridgeDialogPath(bridge?.id ?? "", externalThreadId ?? "")));
});
