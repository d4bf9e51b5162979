/*
 * Checks the sticker feature from pack parsing up to the rendered picker and pack list. Each test
 * starts with a fresh query client whose list of the viewer's packs holds a, b and c, and the
 * cache tests compare that list after one change. The network tests replace the global fetch with
 * a stub, so paging, an absent route and a failed request run without a server.
 */
import { onlineManager, QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { useTeamsStore } from "@/entities/teams/store";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { appToast } from "@/shared/lib/toast";
import { fuzzRecord } from "@/shared/lib/wire/fuzzRecord";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { fetchMyStickerPacks } from "./api";
import { stickerCache } from "./cache";
import { MyStickerPacks } from "./MyStickerPacks";
import { parseStickerPack, type StickerPack } from "./records";
import { StickerPicker } from "./StickerPicker";

/**
 * A valid pack as the service sends it. The fields in `more` are spread last, so a test can
 * override or break any of them.
 */
const wire = (id: string, more: object = {}) => ({
  id,
  short_name: `${id}_pack`,
  title: id,
  author: { id: "5", type: "USER" },
  stickers_count: 3,
  is_installed: true,
  review: { status: "REJECTED", reason: "Нет названия" },
  ...more,
});

provideTestToken();

let client: QueryClient;
/**
 * Writes the cached list in short form, with packs that aren't installed in brackets: the starting
 * list reads a, b, (c).
 */
const order = () =>
  stickerCache.readMine(client)?.map(({ id, isInstalled }) => (isInstalled ? id : `(${id})`));
/**
 * The cast hides a null from the compiler, so overrides given here must still leave a pack that
 * parses.
 */
const pack = (id: string, more?: object) => parseStickerPack(wire(id, more)) as StickerPack;

beforeEach(() => {
  client = new QueryClient();
  stickerCache.setMine(client, [
    pack("a"),
    pack("b", { is_author: true }),
    pack("c", { is_installed: false }),
  ]);
});

test("a broken pack is left out and breaks nothing", () => {
  fuzzRecord(wire("a"), parseStickerPack);
  expect(parseStickerPack(wire("a", { short_name: "" }))).toBeNull();
  expect(pack("a", { author: { id: "5", type: "BOT" } }).authorUserId).toBeNull();
});

// Installed packs stand before the others, so d lands between b and (c). Removing a drops it, but
// b has the viewer as its author and moves to the end as (b). In the last case the unknown x is
// ignored, and a, which the order doesn't name, follows b.
test.each<[string, () => void, string[]]>([
  [
    "an added pack comes behind the installed ones",
    () => stickerCache.addToMine(client, pack("d")),
    ["a", "b", "d", "(c)"],
  ],
  ["somebody else's pack goes", () => stickerCache.removeFromMine(client, "a"), ["b", "(c)"]],
  ["one's own stays in sight", () => stickerCache.removeFromMine(client, "b"), ["a", "(c)", "(b)"]],
  ["what an order leaves out follows", () => stickerCache.orderMine(client, ["b", "x"]), ["b", "a", "(c)"]],
])("%s", (_, change, expected) => {
  change();
  expect(order()).toEqual(expected);
});

test("a list that never ends, or goes in a circle, is loaded up to a point", async () => {
  let pages = 0;
  // The stub calls this variable anew for each page, so assigning another function below changes
  // the cursors without a new stub.
  let nextCursor = () => String(pages);
  vi.stubGlobal("fetch", async () => {
    pages += 1;
    return Response.json({ items: [wire(`p${pages}`), null], next_cursor: nextCursor() });
  });
  // Each page holds one valid pack and a null that is dropped, so 20 packs mean that loading
  // stopped after 20 pages although the cursor kept changing.
  expect(await fetchMyStickerPacks("default")).toHaveLength(20);
  pages = 0;
  nextCursor = () => "same";
  // The second page returns the cursor that was used to ask for it, and loading stops there with
  // two packs.
  expect(await fetchMyStickerPacks("default")).toHaveLength(2);
});

test("where the service has no stickers, the panel says so and leads nowhere", async () => {
  vi.stubGlobal("fetch", async () => Response.json({ error_code: "ROUTE_NOT_FOUND" }, { status: 404 }));
  useTeamsStore.setState({ activeWorkspaceId: "default" });
  const open = vi.fn();
  const { host } = await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <StickerPicker onSelect={open} onOpenCatalog={open} onManagePacks={open} />
    </QueryClientProvider>,
  );
  await act(() => vi.waitFor(() => expect(host.textContent).toBe("Стикеры пока недоступны на этом сервере")));
  expect(host.querySelector("button")).toBeNull();
});

test("without a network the packs are back in their order at once", async () => {
  vi.stubGlobal("fetch", async () => Promise.reject(new TypeError("Failed to fetch")));
  const tell = vi.spyOn(appToast, "error").mockReturnValue();
  onlineManager.setOnline(false);
  // The online state is shared by the whole module, so it has to be restored even if an
  // expectation below fails.
  onTestFinished(() => onlineManager.setOnline(true));
  const { host } = await showOnTestPage(
    <QueryClientProvider client={client}>
      <MyStickerPacks />
    </QueryClientProvider>,
  );
  // React listens at the root of the page, so the event has to bubble to reach the handler of the
  // drag handle.
  const press = new KeyboardEvent("keydown", { key: "ArrowDown", bubbles: true });
  await act(async () => host.querySelector("[aria-label='Перетащить пак «a»']")?.dispatchEvent(press));
  await act(() => vi.waitFor(() => expect(tell).toHaveBeenCalledWith("Не удалось сохранить порядок паков")));
  // ArrowDown on a would put it behind b; the starting order shows that the failed move was
  // undone.
  expect(order()).toEqual(["a", "b", "(c)"]);
});
