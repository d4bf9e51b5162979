import { QueryClient } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { setQueryDataKeepingUpdatedAt } from "./cacheAccess";

test("a patch makes old data neither fresh nor forget that a refetch is due", async () => {
  const client = new QueryClient();
  client.setQueryData(["x"], 1, { updatedAt: 5 });
  await client.invalidateQueries({ queryKey: ["x"] });
  setQueryDataKeepingUpdatedAt<number>(client, ["x"], () => 2, { preserveUpdatedAt: true });
  expect(client.getQueryState(["x"])).toMatchObject({ data: 2, dataUpdatedAt: 5, isInvalidated: true });
});
