import { onlineManager, QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, createRef } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { serveTests } from "@/shared/lib/testService";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { ForwardTargetPicker } from "./ForwardTargetPicker";

const { control, place, signIn } = serveTests();

const refuse = () => {
  const path = `/client-api/streams/${place("sales-1").stream_id}/threads`;
  return control("POST", "/rules", { method: "GET", path, status: 400 });
};

afterEach(() => onlineManager.setOnline(true));

test.each([
  ["are refused", refuse],
  ["wait for a network", () => onlineManager.setOnline(false)],
])("a stream whose chats %s isn't taken for an empty one", async (_, fail) => {
  await signIn();
  const { host } = await showOnTestPage(
    <QueryClientProvider client={new QueryClient({ defaultOptions: { queries: { retry: false } } })}>
      <ForwardTargetPicker
        teamId="default"
        chosen={[]}
        maxChosen={5}
        onToggle={() => {}}
        searchRef={createRef()}
      />
    </QueryClientProvider>,
  );
  const stream = () =>
    [...host.querySelectorAll<HTMLElement>('[role="option"], button')].find(({ textContent }) =>
      textContent?.includes("Продажи"),
    );
  await act(() => vi.waitFor(() => expect(stream()).toBeDefined()));
  await fail();
  await act(async () => stream()?.click());
  await act(() => vi.waitFor(() => expect(host.textContent).toContain("Не удалось загрузить")));
  expect(host.textContent).not.toContain("В команде нет чатов");
});
