/*
 * Checks that an opened conversation is recorded and then dropped once the query for its details
 * fails with a 404. The recorder is mounted on a path, and the error is put into the same query
 * client that it watches.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { MemoryRouter } from "react-router";
import { expect, test } from "vitest";
import { threadDetailsCache } from "@/entities/threads/cache";
import { useViewerStore } from "@/entities/users/viewerStore";
import { ApiError } from "@/shared/lib/http/ApiError";
import type { PersonId } from "@/shared/lib/wire/ids";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import RecentSurfaceRecorder from "./RecentSurfaceRecorder";
import { useRecentSurfacesStore } from "./store";

// The second path carries a stream, which is part of the key of the details, so the recorder has
// to look under that key.
test.each([
  ["/chats/5", { threadId: "5" }],
  ["/teams/4/chats/5", { threadId: "5", streamId: "4" }],
])("%s is forgotten as soon as its page says that it is gone", async (path, place) => {
  // Without a viewer the recorder records nothing.
  useViewerStore.setState({ viewer: { uuid: "anna" as PersonId, name: "Анна", authMethods: [] } });
  const client = new QueryClient();
  await showOnTestPage(
    <QueryClientProvider client={client}>
      <MemoryRouter initialEntries={[path]}>
        <RecentSurfaceRecorder teamId="1" />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  const paths = () => useRecentSurfacesStore.getState().list.map((entry) => entry.path);
  // Shows that the place was there, or its absence later would prove nothing.
  expect(paths()).toContain(path);

  await act(async () => {
    // `prefetchQuery` doesn't throw, so the rejection ends up only in the state of the query.
    await client.prefetchQuery({
      queryKey: threadDetailsCache.keys.details({ teamId: "1", ...place }),
      queryFn: () => Promise.reject(new ApiError({ status: 404, url: "" })),
      retry: false,
    });
  });
  expect(paths()).not.toContain(path);
});
