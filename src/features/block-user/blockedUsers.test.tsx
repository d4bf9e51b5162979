import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { accessTokenFor } from "@/shared/lib/session/testTabs";
import { clearAccessToken, writeAccessToken } from "@/shared/lib/storage/accessToken";
import { appToast } from "@/shared/lib/toast";
import type { PersonId } from "@/shared/lib/wire/ids";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { BlockedUsersList } from "./BlockedUsersList";
import { BlockToggleButton } from "./BlockToggleButton";

test("somebody who couldn't be unblocked is back in the list, and was asked for once", async () => {
  const { access, access_expires_at } = accessTokenFor("u1");
  writeAccessToken(access, access_expires_at);
  onTestFinished(clearAccessToken);
  let refuse = () => {};
  const asked: string[] = [];
  vi.stubGlobal("fetch", async (url: string, { method = "GET" }: RequestInit = {}) => {
    asked.push(`${method} ${url}`);
    if (method === "DELETE") {
      await new Promise<void>((resolve) => {
        refuse = resolve;
      });
      return Response.json({}, { status: 400 });
    }
    return Response.json({ data: [{ user_id: "u2", name: "Виталий", created_at: "2026-05-10T12:00:00Z" }] });
  });

  const { host } = await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <BlockedUsersList />
    </QueryClientProvider>,
  );
  const seen = () => host.querySelector("li")?.textContent;
  await act(() => vi.waitFor(() => expect(seen()).toContain("Заблокирован 10 мая 2026")));
  const button = host.querySelector("button");
  await act(async () => {
    button?.click();
    button?.click();
  });
  await act(() => vi.waitFor(() => expect(host.textContent).toBe("Вы никого не заблокировали")));
  await act(async () => refuse());
  await act(() => vi.waitFor(() => expect(seen()).toContain("Заблокирован 10 мая 2026")));
  expect(asked.filter((request) => request.startsWith("DELETE"))).toEqual(["DELETE /client-api/blocks/u2"]);
});

test("a block that hides its own card with the author's messages can be taken back in its notice", async () => {
  const { access, access_expires_at } = accessTokenFor("u1");
  writeAccessToken(access, access_expires_at);
  onTestFinished(clearAccessToken);
  const asked: string[] = [];
  vi.stubGlobal("fetch", async (url: string, { method = "GET" }: RequestInit = {}) => {
    if (method !== "GET") asked.push(`${method} ${url}`);
    await new Promise((resolve) => setTimeout(resolve, 20));
    return Response.json({ data: [] });
  });
  const told = vi.spyOn(appToast, "withAction").mockReturnValue("toast");
  const { host, show } = await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <BlockToggleButton userId={"u2" as PersonId} name="Виталий" avatarUrl={null} />
    </QueryClientProvider>,
  );
  await act(async () => host.querySelector("button")?.click());
  await show(null);
  await vi.waitFor(() => expect(told).toHaveBeenCalled());
  told.mock.lastCall?.[2].action.onClick();
  await vi.waitFor(() => expect(asked.at(-1)).toBe("DELETE /client-api/blocks/u2"));
});
