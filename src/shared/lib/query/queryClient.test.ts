import { QueryObserver } from "@tanstack/react-query";
import { afterEach, expect, test, vi } from "vitest";
import { queryClient } from "./queryClient";

const load = vi.fn(async () => "data");
/** Gives how the screen closes. */
const show = (kind: string) =>
  new QueryObserver(queryClient, { queryKey: [kind, "1"], queryFn: load }).subscribe(() => {});

afterEach(() => {
  queryClient.clear();
  load.mockClear();
});

test.each([
  ["is loaded anew at its next look", "kanban", 2],
  ["outlives its screen where every page hears its news", "team-overview", 1],
])("what was shown within the last minute %s", async (_, kind, requests) => {
  const [leave, leaveOther] = [show(kind), show(kind)];
  await vi.waitFor(() => expect(queryClient.getQueryData([kind, "1"])).toBe("data"));
  leave();
  // As long as another screen has it, it isn't left.
  show(kind)();
  expect(load).toHaveBeenCalledTimes(1);

  leaveOther();
  show(kind);
  expect(queryClient.getQueryData([kind, "1"])).toBe("data");
  expect(load).toHaveBeenCalledTimes(requests);
});

test("an answer that comes when its last screen has gone doesn't count as fresh", async () => {
  show("kanban")();
  await new Promise((answered) => setTimeout(answered));
  show("kanban");
  expect(load).toHaveBeenCalledTimes(2);
});
