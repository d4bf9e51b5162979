import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import type { toast } from "sonner";
import { beforeEach, expect, test, vi } from "vitest";
import { addableBotIds } from "@/entities/apps/addableBots";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import type { Installation } from "@/entities/apps/records";
import { useTeamsStore } from "@/entities/teams/store";
import { useViewerStore } from "@/entities/users/viewerStore";
import { serveTests } from "@/shared/lib/testService";
import { connectToaster } from "@/shared/lib/toast";
import type { PersonId } from "@/shared/lib/wire/ids";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { type AppMenuHandlers, buildAppMenuEntries } from "./menuEntries";
import { appTileStatus } from "./tileStatus";
import { findInstalledAppTile, splitInstalledApps } from "./tiles";
import { isToRunAfter, useAppOperations } from "./useAppOperations";
import { useInstalledAppActions } from "./useInstalledAppActions";
import { useInstalledAppTiles } from "./useInstalledAppTiles";
import { useRemoveFromMe } from "./useRemoveFromMe";

const HANDLERS: AppMenuHandlers = {
  onOpen() {},
  onOpenSettings() {},
  onOpenInfo() {},
  onShare() {},
  onAction() {},
  onRemove() {},
  onRemoveFromMe() {},
  onTransfer() {},
};
const RUNNING = { id: "i", status: "running", isStopped: false, host: "i.example.com", hasSettings: true };
const SHARED = { ...RUNNING, isOwner: false, installedBy: "u" };

test.each<[string, Installation, string]>([
  ["its owner", { ...RUNNING, isOwner: true }, "settings info share transfer - stop restart - remove"],
  ["who installed it, as far as is known", RUNNING, "settings info - stop restart - remove"],
  ["an administrator", { ...SHARED, role: "ADMIN" }, "settings info share - stop restart - remove-from-me"],
  ["whoever may only use it", SHARED, "info - remove-from-me"],
  [
    "its owner while it is being deployed, and there may be an update",
    { id: "i", status: "deploying", isOwner: true, appGlobalId: "a" },
    "info share transfer - start stop restart update - remove",
  ],
])("the menu of an app offers %s what he may do", (_, app, expected) => {
  const { mine, shared } = splitInstalledApps([app], []);
  const entries = [...mine, ...shared].flatMap((tile) =>
    buildAppMenuEntries(tile, HANDLERS, { includeOpen: false }),
  );
  expect(entries.map(({ kind, id }) => (kind === "separator" ? "-" : id)).join(" ")).toBe(expected);
});

test.each([
  [{ isRunning: true, isStopped: false }, true, "troubled"],
  [{ isRunning: false, isStopped: true }, true, "stopped"],
  [{ isRunning: true, isStopped: false }, false, "running"],
  [{ isRunning: false, isStopped: false }, false, "pending"],
])("an app that is %o, and whose waking has failed: %s, is %s", (tile, isWakeFailed, expected) => {
  expect(appTileStatus(tile, isWakeFailed)).toBe(expected);
});

test("an app that stood still isn't expected to run after an update", () => {
  const stopped = { ...RUNNING, isStopped: true };
  expect([isToRunAfter("update", stopped), isToRunAfter("update", RUNNING)]).toEqual([false, true]);
  expect([isToRunAfter("start", stopped), isToRunAfter("stop", RUNNING)]).toEqual([true, false]);
});

test("bots come into chats unless the owner of their app forbids it", () => {
  const apps = [
    { id: "1", bot: { id: "a" }, bots: [{ id: "a" }, { id: "b" }] },
    { id: "2", bot: { id: "c" }, allowsAddingBots: false },
  ];
  expect([...addableBotIds(apps)]).toEqual(["a", "b"]);
});

const { control, place, signIn } = serveTests({ apps: true });

let apps: ReturnType<typeof useInstalledAppTiles>;
let actions: ReturnType<typeof useInstalledAppActions>;
let operations: ReturnType<typeof useAppOperations>;
let removal: ReturnType<typeof useRemoveFromMe>;
let told: string[];

function Apps() {
  apps = useInstalledAppTiles();
  actions = useInstalledAppActions();
  operations = useAppOperations();
  removal = useRemoveFromMe();
  return null;
}

const until = (check: () => void) => act(() => vi.waitFor(check));

/** What its owner has asked for, and whether it was begun. */
function ask(key: string, action: "start" | "stop" | "uninstall") {
  const tile = findInstalledAppTile(apps.groups, place(key).id);
  if (!tile) throw new Error(`No app "${key}"`);
  return action === "uninstall"
    ? operations.uninstall(tile.app, tile.name)
    : operations.run(tile.app, tile.name, action);
}

beforeEach(async () => {
  await signIn();
  await useTeamsStore.getState().init(true);
  told = [];
  const say =
    (kind: string) =>
    (text: string, { action }: { action?: { label: string } } = {}) =>
      told.push([kind, text, action?.label].filter(Boolean).join(": "));
  const kinds = ["loading", "success", "info", "warning", "error"];
  connectToaster(Object.fromEntries(kinds.map((kind) => [kind, say(kind)])) as unknown as typeof toast);
  await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <Apps />
    </QueryClientProvider>,
  );
  await until(() => expect(apps.groups.mine.length).toBeGreaterThan(0));
});

test("an app is stopped once, however often one clicks, and told to be when the list shows it", async () => {
  expect([ask("running", "stop"), ask("running", "stop"), ask("running", "uninstall")]).toEqual([
    true,
    false,
    false,
  ]);
  await until(() => expect(told).toHaveLength(3));
  expect(told).toEqual([
    "loading: Останавливаем «Меню дня»…",
    "info: «Меню дня» ещё останавливается — попробуйте чуть позже",
    "success: «Меню дня» остановлено",
  ]);
  await until(() =>
    expect(findInstalledAppTile(apps.groups, place("running").id)).toMatchObject({ isStopped: true }),
  );
  expect(ask("running", "start")).toBe(true);
  await until(() => expect(told.at(-1)).toBe("success: «Меню дня» запущено"));
});

test("a click on an app that is being prepared tells so, and of no error", async () => {
  const tile = findInstalledAppTile(apps.groups, place("rebuilding").id);
  if (tile) actions.open(tile);
  await until(() => expect(told).toEqual(["info: «Обход печей» готовится"]));
});

const REBUILD = { id: "r", kind: "PUBLISH", state: "IN_PROGRESS", created_at: 1, deadline_at: 2 };

test.each([
  [
    "a plan that lets no more apps run leads to the plans",
    "start",
    { status: 409, error_code: "SUBSCRIPTION_REQUIRED" },
    "error: Нужна подписка — без неё приложения не запускаются: Подписка",
  ],
  [
    "an app whose image is still being made is announced",
    "start",
    { merge: { data: { image_rebuild: REBUILD } } },
    "info: «Меню дня» готовится",
  ],
  [
    "an app that is gone without its bots is told to be so",
    "uninstall",
    { status: 502, error_code: "digital_users_cleanup_failed" },
    "warning: «Меню дня» удалено",
  ],
  [
    "an app that was stopped though the answer was lost is told to be so",
    "stop",
    { lose: true },
    "success: «Меню дня» остановлено",
  ],
  [
    "an app that may be stopped yet isn't told to go on",
    "stop",
    { drop: true },
    "error: Ответ не пришёл. Проверьте, прежде чем повторять",
  ],
] as const)("%s", async (_, action, outcome, expected) => {
  await control("POST", "/rules", { path: "/client-api/apps/installed/**", ...outcome });
  ask("running", action);
  await act(() => vi.waitFor(() => expect(told.at(-1)).toBe(expected), { timeout: 10_000 }));
});

test("an app that the viewer takes out of his list closes, and is kept when that fails", async () => {
  const { id } = place("lent");
  await act(async () =>
    useViewerStore.setState({
      viewer: { uuid: place("owner").id as PersonId, name: "Анна", authMethods: [] },
    }),
  );
  const view = { teamId: "t", appId: id, title: "", url: "https://lent.example.com", view: "app" } as const;
  useOpenAppStore.getState().open(view);
  const { id: rule } = (await control("POST", "/rules", {
    method: "DELETE",
    path: "/client-api/apps/installed/**",
    times: 0,
    status: 500,
  })) as { id: string };
  act(() => removal.removeFromMe(id));
  await until(() => expect(told).toHaveLength(1));
  expect(useOpenAppStore.getState()).toMatchObject({ target: { appId: id }, live: [{ appId: id }] });

  await control("DELETE", `/rules/${rule}`);
  act(() => removal.removeFromMe(id));
  await until(() => expect(useOpenAppStore.getState().live).toEqual([]));
  await until(() => expect(findInstalledAppTile(apps.groups, id)).toBeNull());
});
