import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { bridgeCache } from "@/entities/bridges/cache";
import { useBridge } from "@/entities/bridges/queries";
import { parseBridge } from "@/entities/bridges/records";
import { applyBridgeMembership } from "@/entities/bridges/userEvents";
import { useTeamsStore } from "@/entities/teams/store";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { appToast } from "@/shared/lib/toast";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { BridgeAttributes } from "./BridgeAttributes";
import { BridgeCallsSection } from "./BridgeCallsSection";
import { DescriptionField } from "./BridgeDescription";
import { changedLists } from "./useBridgeMembers";

const sent: unknown[] = [];
/** What the service knows of the bridge. */
let stored: { description: string };
beforeEach(() => {
  sent.length = 0;
  stored = { description: "Почта" };
  provideTestToken();
  useTeamsStore.setState({ activeWorkspaceId: "default" });
  vi.stubGlobal("fetch", async (url: string, { body }: RequestInit = {}) => {
    if (body) sent.push([url.split("/").at(-1), JSON.parse(String(body))]);
    Object.assign(stored, JSON.parse(String(body ?? "{}")));
    return Response.json({ data: { id: "b1", ...stored } });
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

test("two who describe a bridge at once both stand there", async () => {
  const { host, show } = await showOnTestPage(fieldOf("b1", "Почта"));
  stored.description = "Вся почта";
  await type(host, "Почта пекарен ");
  await act(() => vi.waitFor(() => expect(stored.description).toBe("Вся почта пекарен")));
  await act(() => vi.waitFor(() => expect(host.querySelector("textarea")?.value).toBe("Вся почта пекарен")));
  await show(fieldOf("b1", stored.description));
  await type(host, "Почта пекарен");
  await act(() => vi.waitFor(() => expect(stored.description).toBe("Почта пекарен")));
});

const asksBeforeReload = () => !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));

test("a description that couldn't be saved is there when one comes back, unless the bridge was left", async () => {
  const tell = vi.spyOn(appToast, "error").mockReturnValue();
  const answer = fetch;
  vi.stubGlobal("fetch", async () => new Response("{}", { status: 500 }));
  const { host, show } = await showOnTestPage(fieldOf("b1", "Почта"));
  await type(host, "Письма");
  await show(null);
  await act(() => vi.waitFor(() => expect(tell).toHaveBeenCalled()));
  expect(asksBeforeReload()).toBe(true);
  vi.stubGlobal("fetch", answer);
  await show(fieldOf("b1", "Почта"));
  expect(host.querySelector("textarea")?.value).toBe("Письма");
  await act(() => vi.waitFor(() => expect(stored.description).toBe("Письма")));
  await show(fieldOf("b1", stored.description));
  expect(asksBeforeReload()).toBe(false);

  await type(host, "Письма и чаты");
  applyBridgeMembership({ client, teamId: "default" }, { bridgeId: "b1", role: null });
  expect(asksBeforeReload()).toBe(false);
});

test("what was written without a line goes out with the next one, though its field is closed", async () => {
  const line = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  const { host, show } = await showOnTestPage(fieldOf("b1", "Почта"));
  await type(host, "Без сети");
  await show(null);
  expect(sent).toEqual([]);
  line.mockReturnValue(true);
  window.dispatchEvent(new Event("online"));
  await vi.waitFor(() => expect(stored.description).toBe("Без сети"));
  await vi.waitFor(() => expect(asksBeforeReload()).toBe(false));
});

function SavedBridge() {
  const { data } = useBridge("b1");
  return data ? <BridgeCallsSection teamId="default" bridge={data} /> : null;
}

test("a refused call setting stands as it was, though the bridge can't be loaded anew", async () => {
  const key = bridgeCache.keys.bridge("b1");
  const saved = parseBridge({ id: "b1", is_call_recording: true, is_call_video_recording: false });
  client.setQueryData(key, saved);
  client.setQueryData(["call-transcription-models", "default"], { is: "down" });
  let refuse = () => {};
  vi.stubGlobal(
    "fetch",
    (_url: string, { method }: RequestInit = {}) =>
      new Promise((resolve) => {
        if (method === "PATCH") refuse = () => resolve(new Response("{}", { status: 403 }));
      }),
  );
  const { host } = await showOnTestPage(
    <QueryClientProvider client={client}>
      <SavedBridge />
    </QueryClientProvider>,
  );
  await act(async () => host.querySelector<HTMLElement>("[role=switch]")?.click());
  expect(client.getQueryData(key)).toMatchObject({ isCallRecording: false });
  await act(() => vi.waitFor(() => expect(refuse()).toBeUndefined()));
  await act(() => vi.waitFor(() => expect(client.getQueryData(key)).toEqual(saved)));
});

test("attributes that couldn't be loaded can be asked for again", async () => {
  const load = fetch;
  vi.stubGlobal("fetch", async () => new Response("{}", { status: 503 }));
  const { host } = await showOnTestPage(
    <QueryClientProvider client={new QueryClient({ defaultOptions: { queries: { retry: false } } })}>
      <BridgeAttributes bridgeId="b1" dialog={null} />
    </QueryClientProvider>,
  );
  await act(() => vi.waitFor(() => expect(host.textContent).toContain("Не удалось загрузить")));
  vi.stubGlobal("fetch", load);
  await act(async () => host.querySelector("button")?.click());
  await act(() => vi.waitFor(() => expect(host.textContent).toContain("Почта")));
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
