import { QueryClient, QueryClientProvider, useQuery } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useQueryFetching } from "./useQueryFetching";

const queryKey = ["messages"];
let answer = (_: string) => {};
const queryFn = () => new Promise<string>((resolve) => (answer = resolve));
const drawnAsFinal = new Set<string | undefined>();

function List({ shown }: { shown?: string }) {
  if (!useQueryFetching(queryKey)) drawnAsFinal.add(shown);
  return null;
}
const Chat = () => <List shown={useQuery({ queryKey, queryFn, placeholderData: "the last one" }).data} />;

test("a fetch is not over while its placeholder is still drawn", async () => {
  await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <Chat />
    </QueryClientProvider>,
  );
  drawnAsFinal.clear();
  // `act` would draw at once what the browser draws one after the other.
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", false);
  answer("all");
  await vi.waitFor(() => expect(drawnAsFinal).toContain("all"));
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  expect([...drawnAsFinal]).toEqual(["all"]);
});
