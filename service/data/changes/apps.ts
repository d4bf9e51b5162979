import { Refusal } from "../../server/route.ts";
import {
  type AppState,
  botsOfApp,
  bridgesOfApp,
  type CatalogApp,
  type Installation,
  isBuilder,
  isRebuilding,
  peopleOfApp,
  runningOf,
  takeAddress,
} from "../apps.ts";
import { newId } from "../ids.ts";
import { planOf } from "../priceList.ts";
import { accessDenied } from "../rights.ts";
import { allWorlds } from "../spaces.ts";
import { stopView } from "../views/apps.ts";
import { TOKEN, walletOf } from "../wallet.ts";
import type { World } from "../world.ts";
import { notifyOfApps, tellApp, tellAppChanged } from "./appEvents.ts";
import { createBridge, deleteBridge } from "./bridges.ts";
import { setBots } from "./chats.ts";
import { bookEntry } from "./wallet.ts";

const STARTS_MS = 2000;
const WAKES_MS = 5000;
const BUILDS_MS = 60_000;

/** Runs later, unless something else has happened to the app by then. */
function afterwards(world: World, installation: Installation, ms: number, run: () => void): void {
  const { state } = installation;
  world.later(ms, () => {
    if (installation.state === state && world.apps.installations.has(installation.id)) run();
  });
}

export function setAppState(world: World, installation: Installation, state: AppState): void {
  installation.state = state;
  tellAppChanged(world, installation);
  const stop = stopView(state.is === "stopped" ? state : null);
  for (const { id } of bridgesOfApp(world, installation)) {
    const topic = `team:bridges:${id}:messages`;
    world.publisher.announce(topic, "installation_state_changed", { installation: stop });
  }
}

// --- sleep ---

export function wakeApp(world: World, installation: Installation): "WAKING" | "AWAKE" {
  const { is } = installation.state;
  if (is === "stopped")
    throw new Refusal(409, "INSTALLATION_STOPPED", { data: stopView(installation.state) });
  if (is === "running") return "AWAKE";
  if (is === "asleep") {
    installation.state = { is: "waking" };
    afterwards(world, installation, WAKES_MS, () => getReady(world, installation));
  }
  return "WAKING";
}

export function getReady(world: World, installation: Installation): void {
  const hasStarted = installation.state.is === "starting";
  installation.state = { is: "running" };
  if (hasStarted) tellAppChanged(world, installation);
  tellApp(world, installation, "app_ready");
}

export function failToWake(world: World, installation: Installation): void {
  installation.state = { is: "asleep" };
  tellApp(world, installation, "app_wake_failed");
}

// --- work ---

/** Null: the person has no plan, and without one nothing runs. */
export function mostRunning(world: World, userId: string): number | null {
  const { term } = walletOf(world, userId);
  return term && planOf(term.planId).apps;
}

/** Whether the plan of a person leaves room for more apps at work. */
export function requireRoom(world: World, userId: string, incoming = 0): void {
  const running = runningOf(world, userId).length;
  const most = mostRunning(world, userId);
  if (most === null) throw new Refusal(409, "SUBSCRIPTION_REQUIRED");
  if (running + Math.max(incoming, 1) <= most) return;
  throw new Refusal(409, "SUBSCRIPTION_INSTALLATION_LIMIT", {
    data: {
      running_installations: running,
      max_running_installations: most,
      ...(incoming ? { incoming_installations: incoming } : {}),
    },
  });
}

function requireStill(installation: Installation): void {
  const { state } = installation;
  if (isRebuilding(installation)) throw new Refusal(409, "IMAGE_REBUILD_IN_PROGRESS");
  if (state.is !== "stopped") return;
  if (state.reason === "TRANSFER") throw new Refusal(409, "TRANSFER_IN_PROGRESS");
  if (state.reason === "ABUSE") throw accessDenied();
}

export function startApp(world: World, installation: Installation): void {
  requireStill(installation);
  if (installation.state.is === "stopped") requireRoom(world, installation.ownerId);
  setAppState(world, installation, { is: "starting" });
  afterwards(world, installation, STARTS_MS, () => getReady(world, installation));
}

export function stopApp(world: World, installation: Installation, reason = "MANUAL"): void {
  if (reason === "MANUAL") requireStill(installation);
  const by = reason === "MANUAL" ? "USER" : "SYSTEM";
  setAppState(world, installation, { is: "stopped", by, reason });
}

/** A stopped app stays so with its new version. */
export function updateApp(world: World, installation: Installation): void {
  requireStill(installation);
  const app = world.apps.catalog.get(installation.catalogId ?? "");
  if (!app) throw new Refusal(400, "not_published");
  installation.version = app.versions[0].name;
  if (installation.state.is === "stopped") tellAppChanged(world, installation);
  else startApp(world, installation);
}

// --- images ---

const REBUILD_NOTICES: Record<string, [severity: string, title: string, text: (name: string) => string]> = {
  IN_PROGRESS: ["INFO", "Приложение готовится", (name) => `Приложение «${name}» готовится к запуску.`],
  SUCCEEDED: ["INFO", "Приложение готово", (name) => `Приложение «${name}» готово.`],
  FAILED: ["CRITICAL", "Подготовка не удалась", (name) => `Не удалось подготовить приложение «${name}».`],
};

/** An image is being made, has been made, or couldn't be. */
export function setRebuild(
  world: World,
  installation: Installation,
  state: string,
  failureCode: string | null = null,
): void {
  const now = world.clock.now();
  const isOver = state !== "IN_PROGRESS";
  const begun = isRebuilding(installation) ? installation.rebuild : null;
  installation.rebuild = {
    ...(begun ?? { id: newId(), kind: "PUBLISH", createdAt: now, deadlineAt: now + 10 * BUILDS_MS }),
    state,
    failureCode,
    finishedAt: isOver ? now : null,
  };
  if (state === "SUCCEEDED" && !installation.address) putToWork(world, installation);
  tellAppChanged(world, installation);
  const [severity, title, text] = REBUILD_NOTICES[state] ?? [];
  const { id, kind } = installation.rebuild;
  const data = {
    installation_id: installation.id,
    image_rebuild_id: id,
    kind,
    state,
    failure_code: failureCode,
  };
  if (severity && title && text)
    notifyOfApps(world, installation.ownerId, severity, title, text(installation.name), data);
}

// --- coming and going ---

export const newInstallation = (
  given: Pick<Installation, "id" | "name" | "ownerId" | "createdAt" | "version"> & Partial<Installation>,
): Installation => ({
  description: null,
  catalogId: null,
  avatarUrl: null,
  address: null,
  hasSettings: false,
  state: { is: "running" },
  allowsBots: false,
  lowBalanceThreshold: null,
  startsAfterTopUp: false,
  rebuild: null,
  health: null,
  grants: new Map(),
  links: [],
  domains: [],
  complaints: new Map(),
  keepsBots: false,
  ...given,
});

/** What the person still has to pay for it. */
const priceFor = ({ authorId, buyerIds, price }: CatalogApp, userId: string) =>
  authorId === userId || buyerIds.has(userId) ? 0 : price;

/** Takes the price from the buyer, who is asked again when it isn't the one that he has agreed to. */
function buyApp(world: World, app: CatalogApp, userId: string, agreed: number | null): void {
  const price = priceFor(app, userId);
  if (agreed !== null && app.buyerIds.has(userId)) throw new Refusal(409, "APP_ALREADY_PURCHASED");
  if ((agreed ?? 0) !== price) throw new Refusal(409, "PRICE_CHANGED", { data: { price } });
  if (price === 0) return;
  const amount = price * TOKEN;
  const app_purchase = { kind: "INSTALL", app: { name: app.name } };
  bookEntry(world, userId, {
    direction: "DEBIT",
    amount,
    about: { credit_kind: "APP_PURCHASE_HOLD", app_purchase },
  });
  bookEntry(world, app.authorId, {
    direction: "CREDIT",
    amount,
    about: { credit_kind: "APP_SALE", app_purchase },
  });
  app.buyerIds.add(userId);
}

/** From now on it can be opened. */
function putToWork(world: World, installation: Installation): void {
  installation.address = takeAddress(world, installation.id);
  afterwards(world, installation, STARTS_MS, () => getReady(world, installation));
}

function place(world: World, app: CatalogApp, userId: string): Installation {
  const id = newId();
  const installation = newInstallation({
    id,
    name: app.name.ru,
    ownerId: userId,
    createdAt: world.clock.now(),
    version: app.versions[0].name,
    description: app.description,
    catalogId: app.id,
    avatarUrl: app.avatarUrl,
    hasSettings: app.hasSettings,
    state: { is: "starting" },
  });
  world.apps.installations.set(id, installation);
  if (app.isBuiltLate) {
    setRebuild(world, installation, "IN_PROGRESS");
    afterwards(world, installation, BUILDS_MS, () => {
      if (isRebuilding(installation)) setRebuild(world, installation, "SUCCEEDED");
    });
  } else putToWork(world, installation);
  tellApp(world, installation, "app_installed");
  return installation;
}

export function installApp(
  world: World,
  app: CatalogApp,
  userId: string,
  agreed: number | null,
): Installation {
  if (app.isBuilder) throw new Refusal(400, "builder_not_installable");
  requireRoom(world, userId);
  buyApp(world, app, userId, agreed);
  return place(world, app, userId);
}

/** The builder comes without a launch, together with the place where one talks with it. */
export function createBuilder(world: World, userId: string, name: string) {
  const { catalog, installations } = world.apps;
  const app = [...catalog.values()].find((offered) => offered.isBuilder);
  if (!app) throw new Refusal(404, "APP_NOT_FOUND");
  const known = [...installations.values()].find(
    ({ catalogId, ownerId }) => catalogId === app.id && ownerId === userId,
  );
  return openAppBridge(world, known ?? place(world, app, userId), userId, name);
}

/** False when its bots are still in their chats. */
export function removeApp(world: World, installation: Installation): boolean {
  const { address, id, keepsBots } = installation;
  if (installation.state.is === "stopped" && installation.state.reason === "TRANSFER") {
    throw new Refusal(409, "TRANSFER_IN_PROGRESS");
  }
  const people = peopleOfApp(installation);
  if (!keepsBots) for (const bot of botsOfApp(world, installation)) removeBot(world, bot.id);
  for (const bridge of bridgesOfApp(world, installation)) deleteBridge(world, bridge, bridge.ownerId);
  world.apps.installations.delete(id);
  const port = /^localhost:(\d+)$/.exec(address ?? "")?.[1];
  if (port) world.apps.freePorts.push(Number(port));
  tellApp(world, installation, "app_removed", {}, people);
  return !keepsBots;
}

/** The bot leaves all chats; those with it alone are gone. */
export function removeBot(world: World, botId: string): void {
  for (const place of allWorlds(world)) {
    for (const thread of place.threads.values()) {
      const rest = thread.bots.filter(({ id }) => id !== botId);
      if (rest.length === thread.bots.length) continue;
      if (thread.type !== "PERSONAL_CHAT") setBots(place, thread, rest);
      else {
        place.threads.delete(thread.id);
        for (const id of thread.userIds)
          place.publisher.tell(id, "chats:user", "thread_removed", { thread_id: thread.id });
      }
    }
  }
  for (const bridge of world.bridges.values()) bridge.bots = bridge.bots.filter(({ id }) => id !== botId);
  world.bots.delete(botId);
}

/** A place where the app talks with people outside. */
export function openAppBridge(world: World, installation: Installation, userId: string, name: string) {
  const opens = isBuilder(world, installation);
  if (opens && bridgesOfApp(world, installation).some(({ ownerId }) => ownerId === userId)) {
    throw new Refusal(409, "bridge_already_exists");
  }
  const { avatarUrl, description, id } = installation;
  const bridge = createBridge(world, {
    id: newId(),
    name,
    description: description ?? "",
    avatarUrl,
    installationId: id,
    ownerId: userId,
    userIds: [userId],
    isBuilder: opens,
  });
  tellApp(world, installation, "app_bridge_added");
  return bridge;
}
