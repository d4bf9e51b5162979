import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createRoot } from "react-dom/client";
import { MemoryRouter, useLocation } from "react-router";
import { expect, onTestFinished, test, vi } from "vitest";
import { useBridgeDialogs } from "@/entities/bridges/queries";
import { useTeamsStore } from "@/entities/teams/store";
import { serveTests } from "@/shared/lib/testService";
import { NewDialog } from "./NewDialog";

const { control, place, signIn } = serveTests();

const onClose = vi.fn();
let titles: string[] = [];
let path = "";

function Screen({ bridgeId }: { bridgeId: string }) {
  titles = useBridgeDialogs(bridgeId).data?.map(({ title }) => title) ?? [];
  path = useLocation().pathname;
  return <NewDialog bridgeId={bridgeId} isBuilder={false} isOpen onClose={onClose} />;
}

test.each([
  ["another one has its title already", false],
  ["the answer is lost, and is made only once", true],
])("a new dialog opens, also when %s", async (_, lose) => {
  await signIn();
  if (lose) await control("POST", "/rules", { method: "POST", path: "/client-api/bridges/*/threads", lose });
  onClose.mockClear();
  [titles, path] = [[], ""];
  useTeamsStore.setState({ activeWorkspaceId: "default" });
  const { id: bridgeId } = place("messenger");
  const root = createRoot(document.createElement("div"));
  onTestFinished(() => root.unmount());
  root.render(
    <QueryClientProvider client={new QueryClient()}>
      <MemoryRouter>
        <Screen bridgeId={bridgeId} />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  await vi.waitFor(() => expect(titles).toContain("Света"));

  const field = await vi.waitUntil(() => document.querySelector<HTMLInputElement>("form input"));
  const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set;
  setValue?.call(field, "  Света ");
  field.dispatchEvent(new Event("input", { bubbles: true }));
  await vi.waitUntil(() => !document.querySelector<HTMLButtonElement>("[type=submit]")?.disabled);
  field.form?.requestSubmit();
  await vi.waitFor(() => expect(path).toMatch(`/bridges/${bridgeId}/`));
  expect(path).not.toContain("messenger-5");
  expect(onClose).toHaveBeenCalled();
  expect(titles.filter((title) => title === "Света")).toHaveLength(2);
});
