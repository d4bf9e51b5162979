import {
  type AppDomain,
  appRole,
  botsOfApp,
  bridgesOfApp,
  type CatalogApp,
  type Installation,
  type ShareLink,
  type TransferOffer,
} from "../apps.ts";
import type { Bot, Json } from "../records.ts";
import type { World } from "../world.ts";
import { personView } from "./people.ts";

export function catalogAppView(world: World, app: CatalogApp, userId: string): Json {
  const { id, name, description, tags, avatarUrl, price, versions } = app;
  const [latest] = versions;
  const here = [...world.apps.installations.values()].filter(({ catalogId }) => catalogId === id);
  return {
    id,
    name,
    description,
    author: personView(world, app.authorId),
    tags,
    avatar_url: avatarUrl,
    installation_price: price || null,
    is_purchased: app.buyerIds.has(userId),
    installations_count: app.launches + here.length,
    is_builder: app.isBuilder,
    latest_version: latest.name,
    published_at: latest.publishedAt,
    versions: versions.map((version) => ({
      id: version.id,
      name: version.name,
      description: version.description,
      published_at: version.publishedAt,
    })),
  };
}

export const botView = ({ id, name, capabilities, createdAt }: Bot): Json => ({
  id,
  name,
  capabilities: capabilities.map((type) => ({ type })),
  created_date: createdAt,
});

const rebuildView = ({ rebuild }: Installation): Json | null =>
  rebuild && {
    id: rebuild.id,
    kind: rebuild.kind,
    state: rebuild.state,
    failure_code: rebuild.failureCode,
    created_at: rebuild.createdAt,
    deadline_at: rebuild.deadlineAt,
    finished_at: rebuild.finishedAt,
  };

export const stopView = (stop: { by: string; reason: string } | null): Json => ({
  is_stopped: stop !== null,
  stopped_by: stop?.by ?? null,
  stop_reason: stop?.reason ?? null,
});

/** Whoever waits for a sleeping app is told apart from the list, where it runs. */
const STATUSES = {
  running: "running",
  asleep: "running",
  waking: "running",
  starting: "starting",
  stopped: "stopped",
};

export function installationView(world: World, installation: Installation, userId: string): Json {
  const { address, catalogId, id, ownerId, state, version } = installation;
  const role = appRole(installation, userId);
  const bots = botsOfApp(world, installation).map(botView);
  const app = world.apps.catalog.get(catalogId ?? "");
  return {
    id,
    name: installation.name,
    description: installation.description,
    app_global_id: catalogId,
    status: STATUSES[state.is],
    ...stopView(state.is === "stopped" ? state : null),
    version,
    version_global_id: app?.versions.find(({ name }) => name === version)?.id ?? null,
    ...(address ? { dns_name: address } : {}),
    installed_user_id: ownerId,
    created_at: installation.createdAt,
    is_owner: role === "OWNER",
    ...(role === "OWNER" ? {} : { owner: personView(world, ownerId), role }),
    avatar_url: installation.avatarUrl,
    digital_user: bots[0] ?? null,
    digital_users: bots,
    bridges: bridgesOfApp(world, installation)
      .filter(({ userIds }) => userIds.includes(userId))
      .map((bridge) => ({ id: bridge.id, name: bridge.name })),
    allow_adding_digital_users: installation.allowsBots,
    has_settings: installation.hasSettings,
    low_balance_threshold: installation.lowBalanceThreshold,
    auto_start_after_top_up: installation.startsAfterTopUp,
    image_rebuild: rebuildView(installation),
  };
}

export const domainView = (address: string | null, domain: AppDomain): Json => ({
  domain: domain.domain,
  certificate_auto_issue: domain.hasAutoCertificate,
  certificate_expires_at: domain.certificateExpiresAt,
  activated_at: domain.activatedAt,
  expiry_notice_days: domain.noticeDays,
  issue_state: domain.issue,
  dns_records: domain.issue
    ? [{ type: "CNAME", name: domain.domain, value: address?.replace(/:\d+$/, "") ?? "" }]
    : [],
});

/** With what only the page of one installation shows. */
export function installationDetails(world: World, installation: Installation, userId: string): Json {
  const { address, domains, health } = installation;
  return {
    ...installationView(world, installation, userId),
    health: health ?? { state: "NO_DATA", since: null },
    domains: domains.map((domain) => domainView(address, domain)),
  };
}

export const appUsersView = ({ grants }: Installation): Json[] =>
  [...grants].map(([id, { at, type }]) => ({ id, created_at: at, user_access_type: type }));

export function shareLinkView({ grants }: Installation, link: ShareLink): Json {
  const { createdBy, id, key, target, type } = link;
  return {
    id,
    key,
    role: type,
    created_user_id: createdBy,
    target: {
      kind: target.kind,
      id: target.threadId,
      ...(target.streamId ? { stream_id: target.streamId } : {}),
    },
    accepted_count: [...grants.values()].filter(({ linkId }) => linkId === id).length,
  };
}

/** An app as the overview names it. */
export const appRowView = (world: World, installation: Installation): Json => {
  const [bot] = botsOfApp(world, installation);
  const { avatarUrl, id, name } = installation;
  return { id, name, avatar_url: avatarUrl, digital_user: bot ? { id: bot.id, name: bot.name } : null };
};

export function offerView(world: World, offer: TransferOffer): Json {
  const { items, kind } = offer;
  const isCards = kind === "CARDS";
  return {
    id: offer.id,
    kind,
    giver_user_id: offer.giverId,
    receiver_user_id: offer.receiverId,
    giver: personView(world, offer.giverId),
    receiver: personView(world, offer.receiverId),
    price: offer.price,
    cards: isCards ? items.map(({ id, name }) => ({ app_global_id: id, name: { ru: name } })) : [],
    installations: isCards ? [] : items,
    installations_location: isCards ? null : "RUS",
    keeps: offer.keeps,
    state: offer.state,
    decline_reason: offer.declineReason,
    failure_code: offer.failureCode,
    transfer_id: offer.transferId,
    unavailable_model_families: null,
    giver_copies_removed: null,
    credentials_change: false,
    untransferable_domains: null,
    created_at: offer.createdAt,
    expires_at: offer.expiresAt,
  };
}
