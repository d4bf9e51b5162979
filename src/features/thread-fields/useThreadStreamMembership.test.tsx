import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { createBrowserRouter, RouterProvider } from "react-router";
import { expect, onTestFinished, test, vi } from "vitest";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useThreadStreamMembership } from "./useThreadStreamMembership";

const stream = { name: "", status: null, kanbanStatusPosition: null, customFields: [] };
const streams = [
  { id: "1", ...stream },
  { id: "2", ...stream },
];
let remove: (streamId: string) => void;

function Chat() {
  const thread = { teamId: "default", threadId: "5", routeStreamId: "1", streams };
  remove = useThreadStreamMembership(thread).removeFromStream;
  return null;
}

test.each([
  ["stays with it in its other stream", undefined, "/teams/2/chats/5"],
  ["and goes on to another chat stays there", "/chats/7", "/chats/7"],
])("who takes a chat out of the stream it is open in %s", async (_, next, shown) => {
  provideTestToken();
  let answer = () => {};
  vi.stubGlobal("fetch", () => new Promise((done) => (answer = () => done(new Response("{}")))));
  history.replaceState(null, "", "/teams/1/chats/5");
  onTestFinished(() => history.replaceState(null, "", "/"));
  const router = createBrowserRouter([
    { path: "/teams/:stream/chats/5", Component: Chat },
    { path: "/chats/7", Component: () => null },
  ]);
  await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <RouterProvider router={router} />
    </QueryClientProvider>,
  );

  await act(async () => remove("1"));
  if (next) await act(() => router.navigate(next));
  await act(async () => answer());
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  expect(location.pathname).toBe(shown);
});
