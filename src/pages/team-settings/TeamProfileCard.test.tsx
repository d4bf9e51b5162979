import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createRoot } from "react-dom/client";
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { getTeam } from "@/entities/teams/api";
import { useTeamQuery } from "@/entities/teams/queries";
import { useTeamsStore } from "@/entities/teams/store";
import "@/features/leave-team/useTeamRemoval";
import { setCurrentContour } from "@/shared/config/contours";
import { serveTests } from "@/shared/lib/testService";
import { TeamProfileCard } from "./TeamProfileCard";

const TEAM = "1";
const { control, signIn } = serveTests({ kind: "registry" });
beforeAll(() => setCurrentContour("legacy"));
afterAll(() => setCurrentContour(null));

function Card() {
  const { data } = useTeamQuery(TEAM);
  return data ? <TeamProfileCard team={data} /> : null;
}

async function openCard() {
  const host = document.createElement("div");
  const root = createRoot(host);
  onTestFinished(() => root.unmount());
  root.render(
    <QueryClientProvider client={new QueryClient()}>
      <Card />
    </QueryClientProvider>,
  );
  const field = await vi.waitUntil(() => host.querySelector("textarea"));
  const describe = (text: string) => {
    Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, "value")?.set?.call(field, text);
    field.dispatchEvent(new Event("input", { bubbles: true }));
  };
  return { host, field, describe, leave: () => root.unmount() };
}

test("two who describe a workspace at once both stand there, though an answer is lost", async () => {
  await signIn();
  const path = `/auth-api/teams/${TEAM}`;
  const asColleague = (description: string) => control("PATCH", `/as/admin${path}`, { description });
  await asColleague("Пекарня на углу");
  const { host, field, describe } = await openCard();
  describe("Пекарня на углу и кафе");
  await asColleague("Наша Пекарня на углу");
  await control("POST", "/rules", { method: "PATCH", path, lose: true });

  const save = await vi.waitUntil(() => host.querySelector<HTMLElement>("section > div > button:last-child"));
  save.click();
  await vi.waitFor(() => expect(field.value).toBe("Наша Пекарня на углу и кафе"));
  expect(await getTeam(TEAM)).toMatchObject({ description: field.value });
  await vi.waitFor(() => expect(host.textContent).not.toContain("Есть несохраненные изменения"));
});

test("a reload asks about unsaved settings as long as their workspace is there", async () => {
  await signIn();
  await useTeamsStore.getState().init();
  const asksBeforeReload = () => !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  const { describe, leave } = await openCard();
  describe("Кафе");
  await vi.waitFor(() => expect(asksBeforeReload()).toBe(true));
  leave();
  useTeamsStore.getState().remove("2");
  expect(asksBeforeReload()).toBe(true);
  useTeamsStore.getState().remove(TEAM);
  expect(asksBeforeReload()).toBe(false);
});
