import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { MemoryRouter } from "react-router";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { setCurrentContour } from "@/shared/config/contours";
import { serveTests } from "@/shared/lib/testService";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { ChannelSettingsPage } from "./ChannelSettingsPage";

const { control, place, signIn } = serveTests({ kind: "registry" });
beforeAll(() => setCurrentContour("legacy"));
afterAll(() => setCurrentContour(null));
beforeEach(() => signIn());

const openSettings = () =>
  showOnTestPage(
    <QueryClientProvider client={new QueryClient({ defaultOptions: { queries: { retry: false } } })}>
      <MemoryRouter>
        <ChannelSettingsPage teamId="1" channelId={place("site").id} kindId={null} />
      </MemoryRouter>
    </QueryClientProvider>,
  );
const until = (check: () => void) => act(() => vi.waitFor(check));
const click = (host: HTMLElement, name: string) =>
  act(async () =>
    [...host.querySelectorAll("button")].find((button) => button.textContent === name)?.click(),
  );

test("what was changed of a channel is still there after a look elsewhere, until it is taken back", async () => {
  const first = await openSettings();
  const nameIn = (host: HTMLElement) => host.querySelector("input");
  await until(() => expect(nameIn(first.host)?.value).toBe("Чат на сайте"));
  await act(async () => {
    const name = nameIn(first.host);
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(name, "Сайт пекарни");
    name?.dispatchEvent(new Event("input", { bubbles: true }));
  });
  await first.show(null);

  const { host } = await openSettings();
  await until(() => expect(nameIn(host)?.value).toBe("Сайт пекарни"));
  await click(host, "Отменить");
  expect(nameIn(host)?.value).toBe("Чат на сайте");
});

test("a channel that couldn't be loaded isn't called missing, and can be asked for again", async () => {
  await control("POST", "/rules", { method: "GET", path: "/client-api/channels", times: 1, status: 503 });
  const { host } = await openSettings();
  await until(() => expect(host.textContent).toContain("Не удалось загрузить каналы"));
  await click(host, "Повторить");
  await until(() => expect(host.querySelector("input")?.value).toBe("Чат на сайте"));
});
