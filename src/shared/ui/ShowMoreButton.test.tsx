/*
 * Runs the button against a real infinite query whose second page fails once. It reads the page's
 * whole text after each step: first page, failure, then both pages.
 */
import { QueryClient, QueryClientProvider, useInfiniteQuery } from "@tanstack/react-query";
import { act } from "react";
import { expect, test, vi } from "vitest";
import { ShowMoreButton } from "./ShowMoreButton";
import { drawUntil, showOnTestPage } from "./showOnTestPage";

/**
 * The order matters: the first page loads, the next request fails, and later ones give "2".
 */
const queryFn = vi.fn().mockResolvedValueOnce("1").mockRejectedValueOnce(new Error()).mockResolvedValue("2");

function List() {
  // One page gives 1 as the next parameter; two give `null`, which ends the list, so the last text
  // has no button label.
  const getNextPageParam = (_last: string, pages: string[]) => (pages.length < 2 ? pages.length : null);
  const list = useInfiniteQuery({ queryKey: ["list"], queryFn, initialPageParam: 0, getNextPageParam });
  return (
    <>
      {list.data?.pages}
      <ShowMoreButton list={list} />
    </>
  );
}

test("a further page that can't be loaded is told, and can be asked for again", async () => {
  // By default the query would retry by itself and use up the failure before it could be shown.
  const client = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  const { host } = await showOnTestPage(
    <QueryClientProvider client={client}>
      <List />
    </QueryClientProvider>,
  );
  const reads = (text: string) => drawUntil(() => expect(host.textContent).toBe(text));
  // A missing button is passed over silently here; the next `reads` then fails on the unchanged
  // text.
  const press = () => act(async () => host.querySelector("button")?.click());
  await reads("1Показать ещё");
  await press();
  await reads("1Не удалось загрузить ещёПовторить");
  await press();
  await reads("12");
});
