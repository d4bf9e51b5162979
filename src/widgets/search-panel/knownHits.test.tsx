/*
 * Draws the results pane against the test service and checks that the chats tab counts 27 rooms
 * and then lists as many rows. The rooms have to be made before signing in, and the query is set
 * only once the pane is mounted.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { MemoryRouter } from "react-router";
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { useViewerStore } from "@/entities/users/viewerStore";
import { useTeamSearchStore } from "@/features/search/teamSearchStore";
import { setCurrentContour } from "@/shared/config/contours";
import { serveTests } from "@/shared/lib/testService";
import { drawUntil, showOnTestPage } from "@/shared/ui/showOnTestPage";
import SearchResultsPane from "./SearchResultsPane";

const { control, place, signIn } = serveTests({ kind: "registry" });
// The contour decides which groups get a tab. It is shared by the module, hence the reset
// afterwards.
beforeAll(() => setCurrentContour("legacy"));
afterAll(() => setCurrentContour(null));

test("of rooms that this device knows each is counted and listed once, and what comes after them too", async () => {
  vi.stubGlobal(
    "IntersectionObserver",
    class {
      /**
       * Whatever is observed counts as seen at once, so loading that waits for scrolling goes on
       * without any.
       */
      constructor(private onSeen: (entries: { isIntersecting: boolean }[]) => void) {}
      observe = () => this.onSeen([{ isIntersecting: true }]);
      disconnect() {}
    },
  );
  const make = (path: string, body: Record<string, unknown>) =>
    control("POST", `/as/owner/client-api/${path}`, body);
  const threads = `streams/${place("dev-1").stream_id}/threads`;
  // The newest stand first, so that whole pages bring nothing but rooms.
  for (let day = 1; day <= 3; day++) await make(threads, { title: `Смена за день ${day}` });
  // These 24 and the 3 threads make the 27 expected below. Made last, they are newer than the
  // threads.
  for (let day = 1; day <= 24; day++) await make("chats", { type: "GROUP_CHAT", title: `Смена ${day}` });
  await signIn();
  await useViewerStore.getState().init();
  // The store outlives the test, and so would its query.
  onTestFinished(() => act(async () => useTeamSearchStore.getState().clear()));
  const { host } = await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <MemoryRouter>
        <SearchResultsPane teamId="1" onLeave={() => {}} />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  await act(async () => useTeamSearchStore.getState().setQuery("1", "смена"));
  // Looked up anew on each call, since the chip may be drawn again. The count follows the label,
  // hence startsWith.
  const tab = () => [...host.querySelectorAll("button")].find((it) => it.textContent?.startsWith("Чаты"));
  await drawUntil(() => expect(tab()?.textContent).toBe("Чаты27"));
  await act(async () => tab()?.click());
  await drawUntil(() => expect(host.querySelectorAll('[role="option"]')).toHaveLength(27));
});
