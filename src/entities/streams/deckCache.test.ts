import { QueryClient, QueryObserver } from "@tanstack/react-query";
import { expect, onTestFinished, test, vi } from "vitest";
import { streamCache } from "./cache";
import { streamDeckCache } from "./deckCache";

test("cards that couldn't be loaded come with the stream's next message", async () => {
  const client = new QueryClient();
  const stream = { teamId: "default", streamId: "9" };
  const load = vi
    .fn()
    .mockRejectedValueOnce(new Error("no answer"))
    .mockResolvedValue([{ id: "5" }]);
  const queryKey = streamCache.keys.deckTop(stream);
  const deck = new QueryObserver(client, { queryKey, queryFn: load, retry: false });
  onTestFinished(deck.subscribe(() => {}));
  await vi.waitFor(() => expect(deck.getCurrentResult().isError).toBe(true));
  streamDeckCache.catchUp(client, stream, Date.now());
  await vi.waitFor(() => expect(deck.getCurrentResult().data).toEqual([{ id: "5" }]));
});
