/*
 * Checks that a saved filter deleted elsewhere also leaves the panel when its own delete button is
 * pressed. The panel is drawn first and the filter is then deleted through the service directly,
 * so the click can ask for something that is already gone.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { serveTests } from "@/shared/lib/testService";
import { drawUntil, showOnTestPage } from "@/shared/ui/showOnTestPage";
import FiltersPanel from "./FiltersPanel";

const { control, place, signIn } = serveTests();

test("a saved filter that a colleague has deleted goes when one deletes it too", async () => {
  await signIn();
  const { id } = place("dev");
  const { host } = await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <FiltersPanel teamId="default" streamId={id} />
    </QueryClientProvider>,
  );
  // Looked up anew on each call, since a node kept from an earlier draw could be stale.
  const remove = () => host.querySelector<HTMLElement>("[aria-label='Удалить «Срочное в работе»']");
  await drawUntil(() => expect(remove()).not.toBeNull());
  const path = `/as/ilya/client-api/streams/${id}/saved_filters`;
  const { items } = (await control("GET", path)) as { items: { id: string; name: string }[] };
  const filter = items.find(({ name }) => name === "Срочное в работе");
  await control("DELETE", `${path}/${filter?.id}`);
  remove()?.click();
  await drawUntil(() => expect(remove()).toBeNull());
});
