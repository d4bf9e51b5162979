import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { MemoryRouter } from "react-router";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { fetchTeamAgents } from "@/entities/agents/api";
import { listTeamChannels } from "@/entities/channels/api";
import { QuickAddDialog } from "@/pages/agents/QuickAddDialog";
import { setCurrentContour } from "@/shared/config/contours";
import { serveTests } from "@/shared/lib/testService";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { ChannelSettingsForm } from "./ChannelSettingsForm";

const TEAM = "1";
const { signIn } = serveTests({ kind: "registry" });
beforeAll(() => setCurrentContour("legacy"));
afterAll(() => setCurrentContour(null));

const agentKind = {
  id: "recipes",
  name: { ru: "Рецепты" },
  description: { ru: "Помнит все" },
  creatorId: null,
};
const channelKind = { id: "site-chat", name: "Рецепты", description: "Чат на сайте" };

test.each([
  ["agent", fetchTeamAgents, <QuickAddDialog key="" teamId={TEAM} kind={agentKind} onClose={() => {}} />],
  ["channel", listTeamChannels, <ChannelSettingsForm key="" teamId={TEAM} kind={channelKind} />],
])("a double click adds one %s", async (_name, list, form) => {
  await signIn();
  const before = await list(TEAM);
  await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <MemoryRouter>{form}</MemoryRouter>
    </QueryClientProvider>,
  );
  const [name] = document.querySelectorAll("input");
  if (!name) throw new Error("The form has no name");
  await act(async () => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(name, "Второй");
    name.dispatchEvent(new Event("input", { bubbles: true }));
  });
  await act(async () => {
    for (const _ of "12") name.form?.requestSubmit();
    await vi.waitFor(async () => expect((await list(TEAM)).length).toBeGreaterThan(before.length));
    await new Promise((done) => setTimeout(done, 500));
  });
  expect(await list(TEAM)).toHaveLength(before.length + 1);
});
