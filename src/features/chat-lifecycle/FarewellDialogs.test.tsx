import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { MemoryRouter } from "react-router";
import { expect, test, vi } from "vitest";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import FarewellDialogs from "./FarewellDialogs";
import { useGuestThreadLeaveRequestStore } from "./farewellRequests";

test("a guest who has become a member is told why he can't leave as one", async () => {
  provideTestToken();
  vi.stubGlobal("fetch", async () => new Response("{}", { status: 403 }));
  await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <MemoryRouter>
        <FarewellDialogs />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  const request = { teamId: "default", streamId: "9", threadId: "5", title: "Ремонт" };
  await act(async () => useGuestThreadLeaveRequestStore.setState({ pending: request }));
  const buttons = [...document.querySelectorAll<HTMLElement>("[role=alertdialog] button")];
  await act(async () => buttons.find(({ textContent }) => textContent === "Выйти")?.click());
  await vi.waitFor(() => expect(document.body.textContent).toContain("Вы уже участник команды"));
});
