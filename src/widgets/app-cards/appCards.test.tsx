import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { createMemoryRouter, RouterProvider } from "react-router";
import { expect, test, vi } from "vitest";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { buildAppShareCardText, buildMarketCardText } from "@/entities/apps/shareCards";
import { useTeamsStore } from "@/entities/teams/store";
import { useViewerStore } from "@/entities/users/viewerStore";
import { serveTests } from "@/shared/lib/testService";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { AppCard, findAppCard } from "./AppCard";

const { control, place, signIn } = serveTests({ apps: true });

async function showCard(text: string, user: string) {
  await signIn(user);
  await useTeamsStore.getState().init(true);
  await useViewerStore.getState().init(true);
  const card = findAppCard(text);
  const client = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  const router = createMemoryRouter([{ path: "*", element: card && <AppCard card={card} isOwn={false} /> }]);
  await showOnTestPage(
    <QueryClientProvider client={client}>
      <RouterProvider router={router} />
    </QueryClientProvider>,
  );
}

const press = (label: string) =>
  act(() =>
    vi.waitFor(() => {
      const buttons = [...document.querySelectorAll("button")];
      const button = buttons.findLast(({ textContent, disabled }) => textContent === label && !disabled);
      if (!button) throw new Error(`No button "${label}" in "${document.body.textContent}"`);
      button.click();
    }, 10_000),
  );
const see = (words: string) =>
  act(() => vi.waitFor(() => expect(document.body.textContent).toContain(words)));

test("somebody whom an app is shared with in a chat gets in, and opens it", async () => {
  const { id } = place("assistant");
  const { key } = (await control("POST", `/as/owner/client-api/apps/installed/${id}/share-links`, {
    target_kind: "GROUP_CHAT",
    target_id: place("team").id,
  })) as { key: string };
  await showCard(buildAppShareCardText({ name: "Помощник", key }), "kira");
  await press("Получить доступ");
  await press("Открыть");
  await act(() => vi.waitFor(() => expect(useOpenAppStore.getState().target?.appId).toBe(id)));
});

test("who has no plan is told so by the card of an app, and led to the plans", async () => {
  const appGlobalId = place("app-messenger").id;
  await showCard(buildMarketCardText({ name: "Чаты покупателей", appGlobalId }), "kira");
  await press("Запустить");
  await see("Запустить «Чаты покупателей»?");
  await press("Запустить");
  await see("Без подписки приложения не запускаются");
  await press("Отмена");
});

test("a card of an app that is gone says so when somebody wants it", async () => {
  const appGlobalId = "7f0c9a52-6c1b-4b41-9f6e-0d5f7a3c2b11";
  await showCard(buildMarketCardText({ name: "Старое меню", appGlobalId }), "owner");
  const { connectToaster } = await import("@/shared/lib/toast");
  const error = vi.fn();
  connectToaster({ error } as never);
  await press("Запустить");
  await act(() => vi.waitFor(() => expect(error.mock.lastCall?.[0]).toBe("Приложение недоступно")));
});
