import { QueryObserver } from "@tanstack/react-query";
import { afterEach, expect, test, vi } from "vitest";
import { queryClient } from "./queryClient";

afterEach(() => queryClient.clear());

test.each([
  ["is loaded anew at its next look", "kanban", 2],
  ["outlives its screen where every page hears its news", "team-overview", 1],
])("what was shown within the last minute %s", async (_, kind, requests) => {
  const load = vi.fn(async () => "data");
  const show = () =>
    new QueryObserver(queryClient, { queryKey: [kind, "1"], queryFn: load }).subscribe(() => {});

  const [leave, leaveOther] = [show(), show()];
  await vi.waitFor(() => expect(queryClient.getQueryData([kind, "1"])).toBe("data"));
  leave();
  // As long as another screen has it, it isn't left.
  show()();
  expect(load).toHaveBeenCalledTimes(1);

  leaveOther();
  show();
  expect(queryClient.getQueryData([kind, "1"])).toBe("data");
  expect(load).toHaveBeenCalledTimes(requests);
});
