import { appRole, type CatalogApp, type Installation, installationsOf, isRebuilding } from "../data/apps.ts";
import { endAccess, setAccess } from "../data/changes/appAccess.ts";
import { activateDomain, attachDomain, changeDomain, domainOf } from "../data/changes/appDomains.ts";
import { tellApp } from "../data/changes/appEvents.ts";
import {
  createBuilder,
  installApp,
  openAppBridge,
  removeApp,
  startApp,
  stopApp,
  updateApp,
  wakeApp,
} from "../data/changes/apps.ts";
import type { Json } from "../data/records.ts";
import { accessDenied } from "../data/rights.ts";
import {
  appUsersView,
  catalogAppView,
  domainView,
  installationDetails,
  installationView,
} from "../data/views/apps.ts";
import { issueAppToken } from "../server/appTokens.ts";
import { type Call, type Handler, NO_CONTENT, Refusal, type Route, route } from "../server/route.ts";
import { flagOf, idOf, nameOf, pageOf, textOf } from "./input.ts";

const LOWEST_THRESHOLD = 10;

function catalogAppOf({ world, params }: Call): CatalogApp {
  const app = world.apps.catalog.get(idOf(params.app) ?? "");
  if (!app) throw new Refusal(404, "APP_NOT_FOUND");
  return app;
}

function installationOf({ world, params, userId }: Call): Installation {
  const installation = world.apps.installations.get(idOf(params.installation) ?? "");
  if (!installation || !appRole(installation, userId)) throw new Refusal(404, "INSTALLATION_NOT_FOUND");
  return installation;
}

/** Only for those who manage the app, or only for its owner. */
export function managed(call: Call, isOwnersOnly = false): Installation {
  const installation = installationOf(call);
  const role = appRole(installation, call.userId);
  if (role !== "OWNER" && (isOwnersOnly || role !== "ADMIN")) throw accessDenied();
  return installation;
}

const resultView = ({ world, userId }: Call, installation: Installation): Json => {
  const { id, image_rebuild } = installationView(world, installation, userId);
  return { installation: { id }, image_rebuild: isRebuilding(installation) ? image_rebuild : null };
};

const act = (run: (world: Call["world"], installation: Installation) => void) => (call: Call) => {
  const installation = managed(call);
  run(call.world, installation);
  return resultView(call, installation);
};

function listCatalog({ world, userId, query }: Call): unknown {
  const all = [...world.apps.catalog.values()];
  const { items } = pageOf(query, all, 100);
  return { apps: items.map((app) => catalogAppView(world, app, userId)), total: all.length };
}

function listInstalled({ world, userId, query }: Call): unknown {
  const all = installationsOf(world, userId);
  const { items } = pageOf(query, all, 100);
  return { installations: items.map((item) => installationView(world, item, userId)), total: all.length };
}

function install(call: Call): unknown {
  const { agreed_installation_price: agreed = null } = call.body;
  if (agreed !== null && typeof agreed !== "number") throw new Refusal(400, "INVALID_PRICE");
  return resultView(call, installApp(call.world, catalogAppOf(call), call.userId, agreed));
}

function remove(call: Call): unknown {
  if (removeApp(call.world, managed(call, true))) return NO_CONTENT;
  throw new Refusal(500, "digital_users_cleanup_failed");
}

function complain(call: Call): unknown {
  const { world, userId, body } = call;
  const { catalogId, complaints } = installationOf(call);
  const text = textOf(body.text)?.trim();
  if (!text) throw new Refusal(400, "TEXT_REQUIRED");
  if (!world.apps.catalog.get(catalogId ?? "")?.buyerIds.has(userId)) {
    throw new Refusal(404, "PURCHASE_NOT_FOUND");
  }
  if (complaints.has(userId)) throw new Refusal(409, "COMPLAINT_ALREADY_EXISTS");
  complaints.set(userId, text);
  return NO_CONTENT;
}

function changeBalanceSettings(call: Call): unknown {
  const { world, userId, body } = call;
  const installation = managed(call);
  const { low_balance_threshold: threshold, auto_start_after_top_up } = body;
  if (threshold === null || typeof threshold === "number") {
    if (threshold !== null && threshold < LOWEST_THRESHOLD) {
      const data = { minimum_low_balance_threshold: LOWEST_THRESHOLD };
      throw new Refusal(400, "LOW_BALANCE_THRESHOLD_BELOW_VERSION", { data });
    }
    installation.lowBalanceThreshold = threshold;
  }
  installation.startsAfterTopUp = flagOf(auto_start_after_top_up) ?? installation.startsAfterTopUp;
  tellApp(world, installation, "app_balance_settings_updated", {
    low_balance_threshold: installation.lowBalanceThreshold,
    auto_start_after_top_up: installation.startsAfterTopUp,
  });
  return { installation: installationView(world, installation, userId) };
}

function changeBotSettings(call: Call): unknown {
  const { world, userId, body } = call;
  const installation = managed(call);
  installation.allowsBots = flagOf(body.allow_adding_digital_users) ?? installation.allowsBots;
  const payload = { allow_adding_digital_users: installation.allowsBots };
  tellApp(world, installation, "app_digital_users_settings_updated", payload);
  return { installation: installationView(world, installation, userId) };
}

function changeUser(call: Call): unknown {
  const { user_access_type: type } = call.body;
  if (type !== "USER" && type !== "ADMIN") throw new Refusal(400, "INVALID_ACCESS_TYPE");
  const installation = managed(call);
  const id = idOf(call.params.user) ?? "";
  setAccess(call.world, installation, id, type);
  return appUsersView(installation).find((user) => user.id === id);
}

function removeUser(call: Call): unknown {
  const id = idOf(call.params.user) ?? "";
  const installation = id === call.userId ? installationOf(call) : managed(call, true);
  endAccess(call.world, installation, id);
  return { users: appUsersView(installation) };
}

// --- domains ---

function domainInput({ body }: Call) {
  const { expiry_notice_days: days } = body;
  return {
    domain: textOf(body.domain)?.trim().toLowerCase() ?? "",
    hasAutoCertificate: flagOf(body.certificate_auto_issue),
    certificate: textOf(body.certificate) ?? undefined,
    noticeDays: Array.isArray(days) ? days.filter((day) => typeof day === "number") : undefined,
  };
}

const withDomain = (run: typeof attachDomain) => (call: Call) => {
  const installation = managed(call);
  const domain = run(call.world, installation, domainInput(call));
  return { domain: domainView(installation.address, domain) };
};

function detachDomain(call: Call): unknown {
  const installation = managed(call);
  const domain = domainOf(installation, domainInput(call).domain);
  installation.domains = installation.domains.filter((other) => other !== domain);
  return NO_CONTENT;
}

const below = (method: string, path: string, handle: Handler) =>
  route(method, `/apps/installed/:installation${path}`, handle);

export const appRoutes: Route[] = [
  route("GET", "/apps", listCatalog),
  route("GET", "/apps/:app", (call) => ({
    app: catalogAppView(call.world, catalogAppOf(call), call.userId),
  })),
  route("POST", "/apps/:app/install", install),
  route("POST", "/apps/builder", (call) => {
    const { id, name } = createBuilder(call.world, call.userId, nameOf(call));
    return { builder: { id, name } };
  }),
  route("GET", "/apps/installed", listInstalled),
  below("GET", "", (call) => ({
    installation: installationDetails(call.world, installationOf(call), call.userId),
  })),
  below("DELETE", "", remove),
  below("POST", "/start", act(startApp)),
  below("POST", "/stop", act(stopApp)),
  below("POST", "/restart", act(startApp)),
  below("POST", "/update", act(updateApp)),
  below("POST", "/complaints", complain),
  below("POST", "/bridges", (call) => {
    const { id, name } = openAppBridge(call.world, installationOf(call), call.userId, nameOf(call));
    return { id, name };
  }),
  below("PATCH", "/balance-settings", changeBalanceSettings),
  below("PATCH", "/digital-users-settings", changeBotSettings),
  below("POST", "/token", (call) => issueAppToken(call.world, installationOf(call), call.userId)),
  below("POST", "/wake", (call) => ({ state: wakeApp(call.world, installationOf(call)) })),
  below("GET", "/users", (call) => ({ users: appUsersView(installationOf(call)) })),
  below("PATCH", "/users/:user", changeUser),
  below("DELETE", "/users/:user", removeUser),
  below("POST", "/domains", withDomain(attachDomain)),
  below("PATCH", "/domains", withDomain(changeDomain)),
  below("DELETE", "/domains", detachDomain),
  below(
    "POST",
    "/domains/activate",
    withDomain((world, installation, { domain }) => activateDomain(world, installation, domain)),
  ),
];
