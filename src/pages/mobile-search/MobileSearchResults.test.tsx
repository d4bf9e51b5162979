import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { MemoryRouter } from "react-router";
import { expect, onTestFinished, test, vi } from "vitest";
import { useTeamSearchStore } from "@/features/search/teamSearchStore";
import { UserCardActionsContext } from "@/features/user-card/userCardActions";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { drawUntil, showOnTestPage } from "@/shared/ui/showOnTestPage";
import { MobileSearchResults } from "./MobileSearchResults";
import { useResultsPlace } from "./useResultsPlace";

function Contacts() {
  const { peopleCount, showMorePeople } = useResultsPlace("анна");
  const people = { peopleCount, showMorePeople };
  return (
    <MobileSearchResults teamId="1" query="анна" shownAlone="contacts" onShowAlone={() => {}} {...people} />
  );
}

test("of many people with one name all are there for who scrolls on, and not before", async () => {
  const users = Array.from({ length: 120 }, (_, at) => ({ id: `${at + 1}`, name: `Анна ${at + 1}` }));
  vi.stubGlobal("fetch", async () => Response.json({ data: { users } }));
  let reachEnd = () => {};
  vi.stubGlobal(
    "IntersectionObserver",
    class {
      constructor(onSeen: (entries: { isIntersecting: boolean }[]) => void) {
        reachEnd = () => onSeen([{ isIntersecting: true }]);
      }
      observe() {}
      disconnect() {}
    },
  );
  provideTestToken();
  useTeamSearchStore.getState().setQuery("1", "анна");
  onTestFinished(() => useTeamSearchStore.getState().clear());
  const { host } = await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <MemoryRouter>
        <UserCardActionsContext value={{ openChat: async () => {} }}>
          <Contacts />
        </UserCardActionsContext>
      </MemoryRouter>
    </QueryClientProvider>,
  );
  for (const count of [50, 100, 120]) {
    await drawUntil(() => expect(host.querySelectorAll("button")).toHaveLength(count));
    await act(async () => reachEnd());
  }
});
