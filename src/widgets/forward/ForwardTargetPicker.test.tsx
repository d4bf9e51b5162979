import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, createRef } from "react";
import { expect, test, vi } from "vitest";
import { serveTests } from "@/shared/lib/testService";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { ForwardTargetPicker } from "./ForwardTargetPicker";

const { control, place, signIn } = serveTests();

test("a stream whose chats can't be loaded isn't taken for an empty one", async () => {
  await signIn();
  const { stream_id } = place("sales-1");
  const path = `/client-api/streams/${stream_id}/threads`;
  await control("POST", "/rules", { method: "GET", path, status: 400 });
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
  await act(async () => stream()?.click());
  await act(() => vi.waitFor(() => expect(host.textContent).toContain("Не удалось загрузить")));
  expect(host.textContent).not.toContain("В команде нет чатов");
});
