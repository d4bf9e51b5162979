/*
 * Turns calls about a team's apps into requests and their answers into the types of `./records`. A
 * call goes either through `send`, whose loose record is picked apart here, or through
 * `requestTeamRecord` with a parser for the whole answer. Nothing is kept between calls: the team
 * and the installation come with each one. Errors go on to the caller, except for three refusals
 * that become results: a builder that exists already, bots left behind by an uninstall, and a
 * service without assist grants.
 */
import { ApiError } from "@/shared/lib/http/ApiError";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { makeOnce } from "@/shared/lib/http/makeOnce";
import { requestTeamData, requestTeamRecord, type TeamCall } from "@/shared/lib/session/requestTeam";
import {
  asFilledText,
  asNumber,
  asRecord,
  asText,
  flagIfSent,
  listIn,
  numberIfSent,
  parseList,
  type WireRecord,
} from "@/shared/lib/wire/fields";
import type { AnyPersonId } from "@/shared/lib/wire/ids";
import { normalizeWireId, toWireId } from "@/shared/lib/wire/wireId";
import {
  type AccessType,
  type AppDomain,
  type AppShareLink,
  type AppShareLinkPreview,
  type AppToken,
  type AppUser,
  type AssistThread,
  type CatalogApp,
  type ImageRebuild,
  type Installation,
  type InstallationDetail,
  parseAppDomain,
  parseAppShareLink,
  parseAppShareLinkPreview,
  parseAppToken,
  parseAppUser,
  parseAssistThread,
  parseCatalogApp,
  parseImageRebuild,
  parseInstallation,
  parseInstallationDetail,
} from "./records";

/** What happens on an app's own server takes its time. */
const HOST_TIMEOUT_MS = 330_000;
/**
 * Also the sign of the end: a page with fewer entries than this is taken for the last one.
 */
const PAGE_SIZE = 100;
/**
 * Bounds the reading at 50 × 100 = 5000 entries, should a server go on sending full pages without
 * a total.
 */
const MAX_PAGES = 50;

interface Cancellable {
  signal?: AbortSignal;
}

/**
 * An answer that isn't a record counts as an empty one, so callers can read fields without a check
 * but must cope with each of them being absent.
 */
const send = async (teamId: string, path: string, call?: TeamCall): Promise<WireRecord> =>
  asRecord(await requestTeamData(teamId, path, call)) ?? {};

/** For answers that hold their record under a name. */
const recordNamed =
  <T>(name: string, parse: (value: unknown) => T | null) =>
  (data: unknown) =>
    parse(asRecord(data)?.[name]);

/**
 * Only the id is encoded here. `path` is appended as it is, so a caller that puts an id into it
 * has to encode that piece itself.
 */
const below = (installationId: string, path = "") =>
  `/apps/installed/${encodeURIComponent(installationId)}${path}`;

/**
 * Pages are read one after another, since the offset of the next one depends on how much the last
 * one brought. With 230 entries `skip` goes 0, 100, 200, and the third page, with 30, ends the
 * loop. A page that fails makes the whole call fail: what was read before it isn't returned.
 */
async function fetchAllPages<Item extends { id: string }>(
  load: (query: string) => Promise<WireRecord>,
  field: string,
  parse: (value: unknown) => Item | null,
): Promise<{ items: Item[]; isPartial: boolean }> {
  const byId = new Map<string, Item>();
  let isPartial = false;
  for (let page = 0, skip = 0; page < MAX_PAGES; page++) {
    const data = await load(`?skip=${skip}&limit=${PAGE_SIZE}`);
    // A missing or malformed list counts as an empty page, which also ends the loop below.
    const sent = Array.isArray(data[field]) ? data[field] : [];
    // Entries can shift between two requests, so the same one may come twice. The first copy
    // stays, and the map keeps the order in which they came.
    for (const item of parseList(sent, parse)) if (!byId.has(item.id)) byId.set(item.id, item);
    // One incomplete page makes the whole list partial, and later pages can't undo it.
    isPartial ||= data.partial === true;
    // Counts what was sent, not what could be parsed: an unreadable entry still takes up a place
    // on the server. If 2 of 100 were dropped and `skip` became 98, the next page would overlap
    // this one.
    skip += sent.length;
    // A total spares a needless request: with 200 entries the second full page brings `skip` to
    // 200 and the loop ends. Without a total the limit is infinite, and only a short page or
    // MAX_PAGES stops it.
    if (sent.length < PAGE_SIZE || skip >= (asNumber(data.total) ?? Number.POSITIVE_INFINITY)) break;
  }
  return { items: [...byId.values()], isPartial };
}

// --- the market ---

export async function listCatalogApps(teamId: string, { signal }: Cancellable = {}): Promise<CatalogApp[]> {
  const load = (query: string) => send(teamId, `/apps${query}`, { signal });
  // Only the items are passed on, so a caller can't tell a partial catalog from a whole one.
  return (await fetchAllPages(load, "apps", parseCatalogApp)).items;
}

export function fetchCatalogApp(
  teamId: string,
  appGlobalId: string,
  { signal }: Cancellable = {},
): Promise<CatalogApp> {
  const path = `/apps/${encodeURIComponent(appGlobalId)}`;
  return requestTeamRecord(teamId, path, recordNamed("app", parseCatalogApp), { signal });
}

export interface InstallResult {
  imageRebuild: ImageRebuild | null;
  installationId: string | null;
}

/**
 * Shared by installing and by the actions on an installation. Either part may be null, which is no
 * failure: the request itself has succeeded by then.
 */
const readResult = (data: WireRecord): InstallResult => ({
  imageRebuild: parseImageRebuild(data.image_rebuild),
  installationId: normalizeWireId(asRecord(data.installation)?.id),
});

/** Fails when the app no longer costs what the viewer has agreed to. */
export async function installApp(
  teamId: string,
  appGlobalId: string,
  agreedPrice: number | null,
): Promise<InstallResult> {
  // Null means that no price was agreed, and the field is left out. A price of 0 is an agreement
  // too and is sent, so this must stay a comparison with null, not a test for truth.
  const body = agreedPrice === null ? {} : { agreed_installation_price: agreedPrice };
  const path = `/apps/${encodeURIComponent(appGlobalId)}/install`;
  return readResult(await send(teamId, path, { method: "POST", body, timeoutMs: HOST_TIMEOUT_MS }));
}

/** False: the viewer has one already. */
export async function createBuilder(teamId: string, name: string): Promise<boolean> {
  try {
    await send(teamId, "/apps/builder", { method: "POST", body: { name } });
    return true;
  } catch (error) {
    // Only a conflict is an expected answer. Other errors go on, so that false can't hide a failed
    // creation.
    if (error instanceof ApiError && error.status === 409) return false;
    throw error;
  }
}

// --- installations ---

export interface InstalledList {
  installations: Installation[];
  /** Some servers did not answer: there may be more. */
  isPartial: boolean;
}

export async function listInstallations(
  teamId: string,
  { signal }: Cancellable = {},
): Promise<InstalledList> {
  const load = (query: string) => send(teamId, `/apps/installed${query}`, { signal });
  const { items, isPartial } = await fetchAllPages(load, "installations", parseInstallation);
  return { installations: items, isPartial };
}

export function fetchInstallationDetail(
  teamId: string,
  installationId: string,
  { signal }: Cancellable = {},
): Promise<InstallationDetail> {
  const parse = recordNamed("installation", parseInstallationDetail);
  return requestTeamRecord(teamId, below(installationId), parse, { signal });
}

/** `areBotsLeft`: it is gone, but its bots are still in some chats. */
export async function uninstallInstallation(
  teamId: string,
  installationId: string,
): Promise<{ areBotsLeft: boolean }> {
  try {
    await send(teamId, below(installationId), { method: "DELETE", timeoutMs: HOST_TIMEOUT_MS });
    return { areBotsLeft: false };
  } catch (error) {
    const code = "digital_users_cleanup_failed";
    // The code is looked for both as the error's own code and inside a body that is text. Either
    // way the caller gets a result instead of an error, because the installation itself no longer
    // exists.
    const areBotsLeft =
      error instanceof ApiError && (error.errorCode === code || asText(error.body)?.includes(code));
    if (areBotsLeft) return { areBotsLeft };
    throw error;
  }
}

/**
 * Each value is also the last piece of the request's path, so renaming one changes the address
 * that is called.
 */
export type InstallationAction = "start" | "stop" | "restart" | "update";

export async function runInstallationAction(
  teamId: string,
  installationId: string,
  action: InstallationAction,
): Promise<InstallResult> {
  const call = { method: "POST", body: {}, timeoutMs: HOST_TIMEOUT_MS } as const;
  return readResult(await send(teamId, below(installationId, `/${action}`), call));
}

export interface BalanceSettings {
  lowBalanceThreshold: number | null;
  startsAfterTopUp: boolean;
}

/** Gives what is stored now. */
export async function updateBalanceSettings(
  teamId: string,
  installationId: string,
  settings: Partial<BalanceSettings>,
): Promise<BalanceSettings> {
  // A setting that the caller leaves out stays undefined and drops out of the JSON, so only the
  // given ones are changed. A null threshold is a value of its own and is sent.
  const { lowBalanceThreshold, startsAfterTopUp } = settings;
  const data = await send(teamId, below(installationId, "/balance-settings"), {
    method: "PATCH",
    body: { low_balance_threshold: lowBalanceThreshold, auto_start_after_top_up: startsAfterTopUp },
  });
  const stored = asRecord(data.installation);
  const threshold = numberIfSent(stored?.low_balance_threshold);
  // Null in the answer is a stored value and must win over the requested one, so `??` alone
  // wouldn't do for the threshold. Asked for 50: an answer with null gives null, and one without
  // the field gives 50. If neither side names it, the result is null, and the flag likewise ends
  // as false.
  return {
    lowBalanceThreshold: threshold === undefined ? (lowBalanceThreshold ?? null) : threshold,
    startsAfterTopUp: flagIfSent(stored?.auto_start_after_top_up) ?? startsAfterTopUp ?? false,
  };
}

/** Whether others may take the app's bots into their chats. Gives what is stored now. */
export async function updateDigitalUsersSettings(
  teamId: string,
  installationId: string,
  isAllowed: boolean,
): Promise<boolean> {
  const data = await send(teamId, below(installationId, "/digital-users-settings"), {
    method: "PATCH",
    body: { allow_adding_digital_users: isAllowed },
  });
  // An answer that doesn't mention the flag is taken as consent to what was asked.
  return flagIfSent(asRecord(data.installation)?.allow_adding_digital_users) ?? isAllowed;
}

export async function sendPurchaseComplaint(
  teamId: string,
  installationId: string,
  text: string,
): Promise<void> {
  await send(teamId, below(installationId, "/complaints"), { method: "POST", body: { text } });
}

export async function createInstallationBridge(
  teamId: string,
  installationId: string,
  name: string,
): Promise<{ id: string; name: string | null } | null> {
  const data = await send(teamId, below(installationId, "/bridges"), { method: "POST", body: { name } });
  const id = normalizeWireId(data.id);
  // Null says only that the answer had no usable id; a refused request throws instead.
  return id ? { id, name: asFilledText(data.name) } : null;
}

export const fetchInstalledAppToken = (
  teamId: string,
  installationId: string,
  { signal }: Cancellable = {},
): Promise<AppToken> =>
  requestTeamRecord(teamId, below(installationId, "/token"), parseAppToken, { method: "POST", signal });

export async function wakeInstallation(
  teamId: string,
  installationId: string,
  { signal }: Cancellable = {},
): Promise<"WAKING" | "AWAKE"> {
  const data = await send(teamId, below(installationId, "/wake"), { method: "POST", body: {}, signal });
  // Any state but "WAKING", a missing one included, counts as awake, so an unfamiliar answer
  // doesn't keep a caller waiting.
  return data.state === "WAKING" ? "WAKING" : "AWAKE";
}

// --- who may use an installation ---

const usersPath = (installationId: string, userId: AnyPersonId = "") =>
  below(installationId, `/users${userId && `/${encodeURIComponent(userId)}`}`);

export const listInstallationUsers = (
  teamId: string,
  installationId: string,
  { signal }: Cancellable = {},
): Promise<AppUser[]> =>
  requestTeamRecord(teamId, usersPath(installationId), listIn("users", parseAppUser), { signal });

export async function setInstallationUserAccess(
  teamId: string,
  installationId: string,
  userId: AnyPersonId,
  type: AccessType,
): Promise<AppUser> {
  const call = { method: "PATCH", body: { user_access_type: type } } as const;
  // The user is expected at the top of the answer, not under a name. If it can't be read, the
  // result is put together from the request and has just the id and the access type.
  const user = parseAppUser(await send(teamId, usersPath(installationId, userId), call));
  return user ?? { id: userId, accessType: type };
}

/** Gives those who are left. */
export const removeInstallationUser = (
  teamId: string,
  installationId: string,
  userId: AnyPersonId,
): Promise<AppUser[]> =>
  requestTeamRecord(teamId, usersPath(installationId, userId), listIn("users", parseAppUser), {
    method: "DELETE",
  });

/**
 * `streamId` matters for a "STREAM_THREAD" alone; for the other kinds it isn't sent, even if
 * given.
 */
export interface ShareTarget {
  kind: "PERSONAL_CHAT" | "GROUP_CHAT" | "STREAM_THREAD";
  id: string;
  streamId?: string;
}

/** With `lowersAccepted` those who have more by this link already lose it. */
export function createShareLink(
  teamId: string,
  installationId: string,
  { kind, id, streamId }: ShareTarget,
  { role, lowersAccepted = false }: { role?: AccessType; lowersAccepted?: boolean } = {},
): Promise<AppShareLink> {
  // Undefined fields drop out of the body. `apply_role_to_accepted` is sent only as true and only
  // together with the role "USER": with "ADMIN", or with no role, `lowersAccepted` has no effect,
  // as there is nothing lower to bring people down to.
  return requestTeamRecord(teamId, below(installationId, "/share-links"), parseAppShareLink, {
    method: "POST",
    body: {
      target_kind: kind,
      target_id: toWireId(id),
      stream_id: kind === "STREAM_THREAD" && streamId ? toWireId(streamId) : undefined,
      role,
      apply_role_to_accepted: (lowersAccepted && role === "USER") || undefined,
    },
  });
}

export const listShareLinks = (
  teamId: string,
  installationId: string,
  { signal }: Cancellable = {},
): Promise<AppShareLink[]> =>
  requestTeamRecord(teamId, below(installationId, "/share-links"), listIn("links", parseAppShareLink), {
    signal,
  });

export async function deleteShareLink(teamId: string, installationId: string, linkId: string): Promise<void> {
  const path = below(installationId, `/share-links/${encodeURIComponent(linkId)}`);
  await send(teamId, path, { method: "DELETE" });
}

export function fetchShareLinkPreview(
  teamId: string,
  key: string,
  { signal }: Cancellable = {},
): Promise<AppShareLinkPreview> {
  // Not built with `below`: the key alone names the link, so whoever opens it needn't know the
  // installation.
  const path = `/apps/share-links/${encodeURIComponent(key)}`;
  return requestTeamRecord(teamId, path, parseAppShareLinkPreview, { signal });
}

export function acceptShareLink(teamId: string, key: string): Promise<Installation> {
  const parse = recordNamed("installation", parseInstallation);
  return requestTeamRecord(teamId, "/apps/share-links/accept", parse, { method: "POST", body: { key } });
}

// --- domains ---

interface Certificate {
  /**
   * These fields go into the request's body unchanged, hence the wire's spelling.
   */
  certificate: string;
  certificate_key: string;
}
/** Alone: a subdomain of the platform. */
export type NewDomain = { domain: string } & (
  | { certificate_auto_issue?: true }
  | ({ certificate_auto_issue: false; expiry_notice_days: number[] } & Certificate)
);
/**
 * Every variant carries something to change, so a bare domain doesn't compile. `domain` tells
 * which one is meant and can't be renamed this way. Automatic issue can be switched on by its
 * flag, but the type offers no false for it.
 */
export type DomainChange = { domain: string } & (
  | Certificate
  | { expiry_notice_days: number[] }
  | { certificate_auto_issue: true }
);

/**
 * The domain's name travels in the body, for DELETE as well, so it needs no encoding for the path.
 * All four calls below share the long timeout.
 */
async function sendDomain(
  teamId: string,
  installationId: string,
  method: "POST" | "PATCH" | "DELETE",
  body: object,
  path = "/domains",
): Promise<AppDomain | null> {
  const call = { method, body, timeoutMs: HOST_TIMEOUT_MS };
  const answer = await makeOnce(() => send(teamId, below(installationId, path), call));
  // Null when the answer holds no readable domain; a failed request throws before this.
  return parseAppDomain(answer.domain);
}

export const attachDomain = (teamId: string, installationId: string, domain: NewDomain) =>
  sendDomain(teamId, installationId, "POST", domain);

/**
 * Has a path of its own, because a POST to the default one attaches a domain.
 */
export const activateDomain = (teamId: string, installationId: string, domain: string) =>
  sendDomain(teamId, installationId, "POST", { domain }, "/domains/activate");

export const updateDomain = (teamId: string, installationId: string, change: DomainChange) =>
  sendDomain(teamId, installationId, "PATCH", change);

export async function detachDomain(teamId: string, installationId: string, domain: string): Promise<void> {
  // The parsed answer is dropped: after a removal there is no domain to give back.
  await sendDomain(teamId, installationId, "DELETE", { domain });
}

// --- what an assistant may read ---

const threadBody = ({ threadId, streamId, bridgeId }: AssistThread) => ({
  thread_id: threadId,
  stream_id: streamId,
  bridge_id: bridgeId,
});

/**
 * "unsupported" is a result and not an error, so that a caller can tell a service without grants
 * from a refusal, which comes as `mainDeniedReason`.
 */
export type AssistGrants =
  { kind: "unsupported" } | { kind: "done"; granted: AssistThread[]; mainDeniedReason: string | null };

export async function requestAssistGrants(
  teamId: string,
  botId: string,
  thread: AssistThread,
  { signal }: Cancellable = {},
): Promise<AssistGrants> {
  const body = { digital_user_id: botId, thread: threadBody(thread) };
  try {
    const data = await send(teamId, "/assist_grants", { method: "POST", body, signal });
    const threadOf = (entry: unknown) => parseAssistThread(asRecord(entry)?.thread);
    const granted = parseList(data.granted, threadOf);
    // The answer may speak of more threads than the one asked about. Refusals of the others become
    // null here, so `denials[0]` is about the main thread. An entry without a reason in text is
    // left out too.
    const denials = parseList(data.denied, (entry) =>
      threadOf(entry)?.threadId === thread.threadId ? asText(asRecord(entry)?.reason) : null,
    );
    // A refusal with a reason is reported even if other threads were granted. With nothing granted
    // and no such refusal the reason is "thread_not_found"; with something granted and no refusal
    // it is null.
    return {
      kind: "done",
      granted,
      mainDeniedReason: denials[0] ?? (granted.length === 0 ? "thread_not_found" : null),
    };
  } catch (error) {
    const isUnsupported = error instanceof ApiError && error.status === 404;
    // A 404 has two meanings. With this code the service knows grants but not the assistant, which
    // is a real error and goes on; any other 404 is read as a service that has no such route.
    if (isUnsupported && extractErrorCode(error) !== "ASSISTANT_NOT_FOUND") return { kind: "unsupported" };
    throw error;
  }
}

/** Without a thread all that this bot has. */
export async function revokeAssistGrants(
  teamId: string,
  botId: string,
  thread?: AssistThread,
  { signal }: Cancellable = {},
): Promise<void> {
  // An undefined `thread` drops out of the body, and the bot's id alone asks for everything to be
  // revoked. So a caller that means one thread must make sure it has it before calling.
  const body = { digital_user_id: botId, thread: thread && threadBody(thread) };
  await send(teamId, "/assist_grants", { method: "DELETE", body, signal });
}
