import { asFilledText, asNumber, asRecord, asText, readIdNameRecord } from "@/shared/lib/wire/fields";
import {
  exactId,
  filledText,
  flag,
  id,
  kind,
  listOf,
  memberId,
  number,
  oneOf,
  type Parsed,
  record,
  text,
  time,
  url,
  whole,
} from "@/shared/lib/wire/record";
import { parseAppBot, parseAppPerson } from "./botRecords";

/** Of a text that may come once for each language: Russian, else English, else the first by its code. */
export function localizedText(value: unknown): string {
  if (typeof value === "string") return value;
  const texts = Object.entries(asRecord(value) ?? {})
    .flatMap(([code, text]) => (typeof text === "string" ? { code: code.toLowerCase(), text } : []))
    .sort((a, b) => (a.code < b.code ? -1 : 1));
  const inLanguage = (language: string) =>
    texts.find(({ code, text }) => text && code.startsWith(language))?.text;
  return inLanguage("ru") ?? inLanguage("en") ?? texts[0]?.text ?? "";
}

const localized = kind((value) => localizedText(value) || null);

/** An app's image is being prepared, or has been. */
export type ImageRebuild = Parsed<typeof parseImageRebuild>;
export const parseImageRebuild = record({
  id: filledText("id"),
  kind: text("kind"),
  state: text("state"),
  failureCode: text("failure_code").orNull,
  createdAt: time("created_at"),
  deadlineAt: time("deadline_at"),
  /** Null while it goes on. */
  finishedAt: time("finished_at").orNull,
});

export type InstallationRole = "OWNER" | "ADMIN" | "USER";
/** What somebody may do whom the app was shared with. */
export type AccessType = Exclude<InstallationRole, "OWNER">;

function toInstallationRole(value: unknown): InstallationRole {
  const role = asText(value)?.trim().toUpperCase();
  return role === "OWNER" || role === "ADMIN" ? role : "USER";
}

export function parseAccessType(value: unknown): AccessType | null {
  const type = asText(value)?.trim().toUpperCase();
  return type === "USER" || type === "ADMIN" ? type : null;
}

const stopReason = oneOf(
  "INSUFFICIENT_FUNDS",
  "NO_WALLET",
  "ABUSE",
  "MANUAL",
  "TRANSFER",
  "SUBSCRIPTION_LIMIT",
);

const installationFields = {
  name: localized("name").optional,
  description: localized("description").nullable,
  /** The app of the market that it was installed from. */
  appGlobalId: id("app_global_id").nullable,
  /** As its host words it: ask `installationStates`. */
  status: text("status").optional,
  isStopped: flag("is_stopped").optional,
  stoppedBy: oneOf("USER", "SYSTEM")("stopped_by").nullable,
  stopReason: stopReason("stop_reason").nullable,
  version: filledText("version").nullable,
  /** The host of its page. Without it there is nothing to open yet. */
  host: filledText("dns_name").nullable,
  installedBy: memberId("installed_user_id").nullable,
  createdAt: time("created_at").optional,
  isOwner: flag("is_owner").optional,
  owner: kind(parseAppPerson)("owner").nullable,
  /** The viewer's. Where it isn't told, `useSharedAppRoles` finds out. */
  role: kind((value) => asFilledText(value) && toInstallationRole(value))("role").nullable,
  avatarUrl: url("avatar_url").nullable,
  bot: kind(parseAppBot)("digital_user").nullable,
  bots: listOf(parseAppBot)("digital_users").optional,
  bridges: listOf(readIdNameRecord)("bridges").optional,
  allowsAddingBots: flag("allow_adding_digital_users").optional,
  hasSettings: flag("has_settings").optional,
  /** In tokens. */
  lowBalanceThreshold: number("low_balance_threshold").nullable,
  startsAfterTopUp: flag("auto_start_after_top_up").optional,
  imageRebuild: kind(parseImageRebuild)("image_rebuild").nullable,
};

/** An app that is installed in the workspace. */
export type Installation = Parsed<typeof parseInstallation>;
export const parseInstallation = record({ id: id("id"), ...installationFields });
/** From an event, which names only what has changed. */
export type InstallationPatch = Parsed<typeof parseInstallationPatch>;
export const parseInstallationPatch = record(installationFields);

export type InstallationHealth = Parsed<typeof parseHealth>;
const parseHealth = record({
  state: oneOf("HEALTHY", "UNHEALTHY", "NO_CHECK")("state").or("NO_DATA"),
  /** Since when it has been ill. */
  since: whole((wire) => (wire.state === "UNHEALTHY" ? time("since").take(wire) : null)).orNull,
});

const parseDnsRecord = record({
  type: text("type").or("CNAME"),
  name: text("name"),
  value: text("value"),
});

/** An address of its owner's choice. */
export type AppDomain = Parsed<typeof parseAppDomain>;
export const parseAppDomain = record({
  domain: filledText("domain"),
  hasAutoCertificate: flag("certificate_auto_issue").or(false),
  certificateExpiresAt: time("certificate_expires_at").orNull,
  /** The address is paid for from then on. */
  activatedAt: time("activated_at").orNull,
  expiryNoticeDays: listOf(asNumber)("expiry_notice_days").orNull,
  issueState: oneOf("AWAITING_ACTIVATION", "ACTIVE", "DNS_NOT_CONFIGURED", "ISSUE_FAILED")("issue_state")
    .orNull,
  dnsRecords: listOf(parseDnsRecord)("dns_records").or([]),
});

/** With what only the page of one installation shows. */
export type InstallationDetail = Parsed<typeof parseInstallationDetail>;
export const parseInstallationDetail = record({
  app: whole(parseInstallation),
  health: kind(parseHealth)("health").orNull,
  domains: listOf(parseAppDomain)("domains").orNull,
});

const parseVersion = record({
  id: id("id"),
  name: text("name").or(""),
  description: localized("description").orNull,
  publishedAt: time("published_at").orNull,
});

/** An app of the market. */
export type CatalogApp = Parsed<typeof parseCatalogApp>;
export const parseCatalogApp = record({
  id: id("id"),
  name: localized("name").or(""),
  description: localized("description").orNull,
  author: kind(parseAppPerson)("author").orNull,
  tags: listOf(asFilledText)("tags").or([]),
  avatarUrl: url("avatar_url").orNull,
  /** In whole tokens; 0 for a free app. */
  price: number("installation_price").or(0),
  isPurchased: flag("is_purchased").or(false),
  isInstalled: flag("is_installed").or(false),
  installationsCount: number("installations_count").or(0),
  isBuilder: flag("is_builder").or(false),
  latestVersion: filledText("latest_version").orNull,
  publishedAt: time("published_at").orNull,
  versions: listOf(parseVersion)("versions").or([]),
});

/** Somebody who may use an installation. */
export type AppUser = Parsed<typeof parseAppUser>;
export const parseAppUser = record({
  id: id("id"),
  createdAt: time("created_at").optional,
  /** USER where none is known. */
  accessType: kind(parseAccessType)("user_access_type").optional,
});

/** Tells the app who has opened it. */
export type AppToken = Parsed<typeof parseAppToken>;
export const parseAppToken = record({
  token: filledText("token"),
  expiresAt: time("expires_at").orNull,
  role: kind(toInstallationRole)("user_role").or("USER"),
});

export const isShareKey = (key: string) => /^[\w-]{16,64}$/.test(key);
const shareKey = kind((value) => (isShareKey(asText(value) ?? "") ? asText(value) : null));

const parseShareTarget = record({
  /** "STREAM_THREAD", "PERSONAL_CHAT" or another kind of chat. */
  kind: text("kind").or(""),
  id: id("id"),
  /** Of a stream's chat. */
  streamId: id("stream_id").orNull,
});

/** Gives those of one chat the right to use an installation. */
export type AppShareLink = Parsed<typeof parseAppShareLink>;
export const parseAppShareLink = record({
  id: id("id"),
  key: shareKey("key"),
  role: kind(parseAccessType)("role").or("USER"),
  target: kind(parseShareTarget)("target").orNull,
  acceptedCount: number("accepted_count").or(0),
  createdBy: memberId("created_user_id").orNull,
});

export type AppShareLinkPreview = Parsed<typeof parseAppShareLinkPreview>;
export const parseAppShareLinkPreview = record({
  installation: kind(parseInstallation)("installation"),
  role: kind(parseAccessType)("role").or("USER"),
  hasAccess: flag("already_has_access").or(false),
  canAccept: flag("can_accept").or(false),
});

/** A conversation that an assistant may read. */
export type AssistThread = Parsed<typeof parseAssistThread>;
export const parseAssistThread = record({
  /** Of a bridge's dialog: its id outside. */
  threadId: exactId("thread_id"),
  streamId: id("stream_id").orNull,
  bridgeId: id("bridge_id").orNull,
});
