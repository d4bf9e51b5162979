import { localizedText } from "@/entities/apps/records";
import { asText, type WireRecord } from "@/shared/lib/wire/fields";
import {
  filledText,
  flag,
  id,
  kind,
  listOf,
  memberId,
  oneOf,
  type Parsed,
  record,
  time,
  url,
  whole,
} from "@/shared/lib/wire/record";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

/** What the giver may leave to the receiver along with an app, in the order in which it is offered. */
export const TRANSFER_KEEPS = [
  "ACCESS_GRANTS",
  "GIVER_CONTAINERS_BOTS",
  "BRIDGE_RELATIONS",
  "DOMAINS",
] as const;
export type TransferKeep = (typeof TRANSFER_KEEPS)[number];

const keeps = kind((value) =>
  Array.isArray(value) ? TRANSFER_KEEPS.filter((keep) => value.includes(keep)) : null,
);

const parseParty = record({
  id: memberId("id").orNull,
  name: filledText("name").orNull,
  avatarUrl: url("avatar_url").orNull,
});

/** One side of an offer. Its own field holds the id, also where nothing else is told. */
const party = (name: "giver" | "receiver") =>
  whole((wire: WireRecord) => {
    const userId = normalizeWireId(wire[`${name}_user_id`]);
    const { id, ...look } = parseParty(wire[name]) ?? { id: null, name: null, avatarUrl: null };
    return userId ? { ...look, id: id ?? userId } : undefined;
  });

const parseCard = record({
  appGlobalId: id("app_global_id"),
  name: kind(localizedText)("name").or(""),
});
const parseItem = record({ id: id("id"), name: filledText("name").orNull });
const parseLostDomain = record({ domain: filledText("domain"), reason: filledText("reason").or("") });

/** Somebody hands apps over: as their author ("CARDS"), or those that run ("INSTALLATIONS"). */
export type TransferOffer = Parsed<typeof parseTransferOffer>;
export const parseTransferOffer = record({
  id: id("id"),
  kind: oneOf("CARDS", "INSTALLATIONS")("kind"),
  giver: party("giver"),
  receiver: party("receiver"),
  /** In tokens. */
  price: kind((value) => (typeof value === "number" && value > 0 ? value : null))("price").or(0),
  cards: listOf(parseCard)("cards").or([]),
  installations: listOf(parseItem)("installations").or([]),
  location: filledText("installations_location").orNull,
  keeps: keeps("keeps").or([]),
  state: oneOf(
    "PENDING",
    "IN_PROGRESS",
    "TRANSFERRED",
    "DECLINED",
    "REVOKED",
    "EXPIRED",
  )("state").or("UNKNOWN"),
  declineReason: filledText("decline_reason").orNull,
  /** Of the last try: the offer then waits again. */
  failureCode: filledText("failure_code").orNull,
  transferId: id("transfer_id").orNull,
  unavailableModels: listOf(asText)("unavailable_model_families").orNull,
  /** Apps of which the giver loses his own copy. */
  removedCopies: listOf(normalizeWireId)("giver_copies_removed").orNull,
  changesCredentials: flag("credentials_change").or(false),
  lostDomains: listOf(parseLostDomain)("untransferable_domains").orNull,
  createdAt: time("created_at").or(0),
  expiresAt: time("expires_at").or(0),
});
