import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createRoot } from "react-dom/client";
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { teamCache } from "@/entities/teams/cache";
import { useTeamQuery } from "@/entities/teams/queries";
import { getTeam } from "@/entities/teams/settingsApi";
import { useTeamsStore } from "@/entities/teams/store";
import "@/features/leave-team/useTeamRemoval";
import { setCurrentContour } from "@/shared/config/contours";
import { queryClient } from "@/shared/lib/query/queryClient";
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

function drawCard(client: QueryClient) {
  const host = document.createElement("div");
  const root = createRoot(host);
  onTestFinished(() => root.unmount());
  root.render(
    <QueryClientProvider client={client}>
      <Card />
    </QueryClientProvider>,
  );
  return { host, root };
}

async function openCard() {
  const client = new QueryClient();
  const { host, root } = drawCard(client);
  const field = await vi.waitUntil(() => host.querySelector("textarea"));
  const describe = (text: string) => {
    Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, "value")?.set?.call(field, text);
    field.dispatchEvent(new Event("input", { bubbles: true }));
  };
  const save = async () =>
    (await vi.waitUntil(() => host.querySelector<HTMLElement>("section > div > button:last-child"))).click();
  return { host, client, field, describe, save, leave: () => root.unmount() };
}

test("two who describe a workspace at once both stand there, though an answer is lost", async () => {
  await signIn();
  const path = `/auth-api/teams/${TEAM}`;
  const asColleague = (description: string) => control("PATCH", `/as/admin${path}`, { description });
  await asColleague("Пекарня на углу");
  const { host, field, describe, save } = await openCard();
  describe("Пекарня на углу и кафе");
  await asColleague("Наша Пекарня на углу");
  await control("POST", "/rules", { method: "PATCH", path, lose: true });

  await save();
  await vi.waitFor(() => expect(field.value).toBe("Наша Пекарня на углу и кафе"));
  expect(await getTeam(TEAM)).toMatchObject({ description: field.value });
  await vi.waitFor(() => expect(host.textContent).not.toContain("Есть несохраненные изменения"));
});

test("what was saved stays, though an older answer comes after it", async () => {
  await signIn();
  const { client, describe, save } = await openCard();
  const ask = fetch;
  let letGo = () => {};
  const isLate = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  const asked = vi.fn();
  vi.stubGlobal("fetch", async (...given: Parameters<typeof fetch>) => {
    const answer = await ask(...given);
    asked();
    await isLate;
    return answer;
  });
  const isLoaded = client.refetchQueries();
  await vi.waitFor(() => expect(asked).toHaveBeenCalled());
  vi.stubGlobal("fetch", ask);

  describe("Кафе у парка");
  await save();
  const known = () => client.getQueryData(teamCache.keys.team(TEAM));
  await vi.waitFor(() => expect(known()).toMatchObject({ description: "Кафе у парка" }));
  letGo();
  await isLoaded;
  expect(known()).toMatchObject({ description: "Кафе у парка" });
});

test("what an outage has kept away comes by itself", async () => {
  await signIn();
  const ask = fetch;
  vi.useFakeTimers();
  const refuse = vi.fn(async () => Response.json({}, { status: 503 }));
  vi.stubGlobal("fetch", refuse);
  const { host } = drawCard(queryClient);
  await vi.waitFor(() => expect(refuse).toHaveBeenCalled());
  await vi.advanceTimersByTimeAsync(10_000);
  vi.stubGlobal("fetch", ask);
  await vi.advanceTimersByTimeAsync(45_000);
  vi.useRealTimers();
  await vi.waitFor(() => expect(host.querySelector("textarea")).not.toBeNull());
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

test("a workspace keeps its picture when only its description is changed", async () => {
  await signIn();
  const picture = "https://files.test/bakery.png";
  await control("POST", "/rules", {
    method: "GET",
    path: "/auth-api/teams/**",
    merge: { data: { avatar_url: picture } },
  });
  useTeamsStore.setState({ list: [{ id: TEAM, name: "Каравай", avatarUrl: picture }] });
  const { client, describe, save } = await openCard();
  describe("Кафе");
  await save();
  const known = () => client.getQueryData(teamCache.keys.team(TEAM));
  await vi.waitFor(() => expect(known()).toMatchObject({ description: "Кафе", avatarUrl: picture }));
  expect(useTeamsStore.getState().list[0]?.avatarUrl).toBe(picture);
});
