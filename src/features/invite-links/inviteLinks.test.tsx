import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test, vi } from "vitest";
import { configureWithTeamToken } from "@/shared/lib/session/withTeamToken";
import { appToast } from "@/shared/lib/toast";
import { start } from "../../../service/start.ts";
import { InviteLinksList } from "./InviteLinksList";
import { useInviteLinks } from "./useInviteLinks";

function Links({ streamId }: { streamId: string }) {
  const { items, error, forbidden, ...actions } = useInviteLinks({
    ...{ teamId: "default", kind: "stream", resourceId: streamId },
  });
  if (forbidden || error) return forbidden ? "Нельзя" : error;
  return <InviteLinksList links={items} {...actions} />;
}

test("who runs a stream gives out links and takes them back, others see none", async () => {
  const service = await start();
  const { keys } = (await service.control("GET", "/world")) as { keys: Record<string, { id: string }> };
  const { fetch } = globalThis;
  vi.stubGlobal("fetch", (path: string, init?: RequestInit) => fetch(service.url + path, init));
  const host = document.createElement("div");
  const root = createRoot(host);
  onTestFinished(async () => {
    root.unmount();
    await service.stop();
  });
  const showTo = async (user: string) => {
    const { access } = (await service.control("POST", "/session", { user })) as { access: string };
    const token = async () => access;
    configureWithTeamToken({ fetchTeamToken: token, fetchTeamTokenFresh: token, invalidateTeamToken() {} });
    root.render(
      <QueryClientProvider key={user} client={new QueryClient()}>
        <Links streamId={keys.dev?.id ?? ""} />
      </QueryClientProvider>,
    );
  };
  const press = (name: string) =>
    [...host.querySelectorAll("button")]
      .find((button) => (button.title || button.textContent) === name)
      ?.click();
  const shows = (text: string | RegExp) => vi.waitFor(() => expect(host.textContent).toMatch(text), 20_000);

  await showTo("owner");
  await shows(/^Сгенерировать ссылку$/);
  press("Сгенерировать ссылку");
  await shows(new RegExp(`/invite/team/[^/]+\\?id=${keys.dev?.id}Ещё ссылку$`));

  const tell = vi.spyOn(appToast, "error");
  vi.spyOn(console, "error").mockReturnValue();
  await service.control("POST", "/rules", {
    method: "DELETE",
    path: "/client-api/**",
    status: 500,
    times: 1,
  });
  press("Удалить ссылку");
  await vi.waitFor(() => expect(tell).toHaveBeenCalledWith("Не удалось удалить ссылку приглашения"), 20_000);
  press("Удалить ссылку");
  await shows(/^Сгенерировать ссылку$/);

  await showTo("member");
  await shows("Нельзя");
});
