import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test, vi } from "vitest";
import { serveTests } from "@/shared/lib/testService";
import { appToast } from "@/shared/lib/toast";
import { InviteLinksList } from "./InviteLinksList";
import { useInviteLinks } from "./useInviteLinks";

const { control, place, signIn } = serveTests();

function Links({ streamId }: { streamId: string }) {
  const { items, error, forbidden, ...actions } = useInviteLinks({
    teamId: "default",
    kind: "stream",
    resourceId: streamId,
  });
  if (forbidden || error) return forbidden ? "Нельзя" : error;
  return <InviteLinksList links={items} {...actions} />;
}

test("who runs a stream gives out links and takes them back, others see none", async () => {
  const { id } = place("dev");
  const host = document.createElement("div");
  const root = createRoot(host);
  onTestFinished(() => root.unmount());
  const showTo = async (user: string) => {
    await signIn(user);
    root.render(
      <QueryClientProvider key={user} client={new QueryClient()}>
        <Links streamId={id} />
      </QueryClientProvider>,
    );
  };
  const press = (name: string) =>
    [...host.querySelectorAll("button")]
      .find((button) => (button.title || button.textContent) === name)
      ?.click();
  const shows = (text: string | RegExp) => vi.waitFor(() => expect(host.textContent).toMatch(text));

  await showTo("owner");
  await shows(/^Сгенерировать ссылку$/);
  press("Сгенерировать ссылку");
  await shows(new RegExp(`/invite/team/[^/]+\\?id=${id}Ещё ссылку$`));

  const tell = vi.spyOn(appToast, "error");
  vi.spyOn(console, "error").mockReturnValue();
  await control("POST", "/rules", {
    method: "DELETE",
    path: "/client-api/**",
    status: 500,
    times: 1,
  });
  press("Удалить ссылку");
  await vi.waitFor(() => expect(tell).toHaveBeenCalledWith("Не удалось удалить ссылку приглашения"));
  press("Удалить ссылку");
  await shows(/^Сгенерировать ссылку$/);

  // Another administrator was faster.
  press("Сгенерировать ссылку");
  await shows("Ещё ссылку");
  const path = `/as/admin/client-api/streams/${id}/invite_keys`;
  const { invite_keys: keys } = (await control("GET", path)) as { invite_keys: { key: string }[] };
  await control("DELETE", `${path}/${keys[0]?.key}`);
  press("Удалить ссылку");
  await shows(/^Сгенерировать ссылку$/);
  expect(tell).toHaveBeenCalledOnce();

  await showTo("member");
  await shows("Нельзя");
});
