import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { useTeamsStore } from "@/entities/teams/store";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { DescriptionField } from "./BridgeDescription";
import { changedLists } from "./useBridgeMembers";

const sent: unknown[] = [];
beforeEach(() => {
  sent.length = 0;
  provideTestToken();
  useTeamsStore.setState({ activeWorkspaceId: "default" });
  vi.stubGlobal("fetch", async (url: string, { body }: RequestInit = {}) => {
    if (body) sent.push([url.split("/").at(-1), JSON.parse(String(body))]);
    return Response.json({ data: { id: "b1", ...JSON.parse(String(body ?? "{}")) } });
  });
});

const client = new QueryClient();
const fieldOf = (bridgeId: string, saved: string) => (
  <QueryClientProvider client={client}>
    <DescriptionField key={bridgeId} bridgeId={bridgeId} saved={saved} />
  </QueryClientProvider>
);

async function type(host: HTMLElement, text: string) {
  const area = host.querySelector("textarea");
  await act(async () => {
    Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, "value")?.set?.call(area, text);
    area?.dispatchEvent(new Event("input", { bubbles: true }));
  });
}

test("who goes on to another bridge at once has still described the first", async () => {
  const { host, show } = await showOnTestPage(fieldOf("b1", "Почта"));
  await type(host, "Письма пекарен ");
  await show(fieldOf("b2", "Чаты"));
  await act(() => vi.waitFor(() => expect(sent).toEqual([["b1", { description: "Письма пекарен" }]])));
  await show(fieldOf("b1", "Письма пекарен"));
  expect(sent).toHaveLength(1);
});

test("what somebody else writes never takes the place of one's own words", async () => {
  const { host, show } = await showOnTestPage(fieldOf("b1", "Почта"));
  const shown = () => host.querySelector("textarea")?.value;
  await show(fieldOf("b1", "Ящик"));
  expect(shown()).toBe("Ящик");
  await type(host, "Наш ящик");
  await show(fieldOf("b1", "Чужой ящик"));
  expect(shown()).toBe("Наш ящик");
});

test("services that take only whole lists get everybody at once, without the owner", () => {
  const users = [
    { id: "1", role: "OWNER" },
    { id: "2", role: "ADMIN" },
    { id: "3", role: "USER" },
  ] as const;
  const newcomer = (id: string) => ({ kind: "user", id, name: id, avatarUrl: null }) as const;
  const add = { do: "add", members: [newcomer("4"), newcomer("5"), newcomer("2")] } as const;
  expect(changedLists(users, add)).toEqual({ adminIds: ["2"], userIds: ["3", "4", "5"] });
  expect(changedLists(users, { do: "promote", kind: "user", id: "3" })).toEqual({
    adminIds: ["2", "3"],
    userIds: [],
  });
});
