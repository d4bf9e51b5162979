import { isUuid } from "../wire/wireId";

/** Chats and threads of a workspace, personal chats, phone calls. */
export type CallDomain = "team" | "global" | "sip";

/**
 * Whom the media room speaks of: a key and, after "|", a name. Keys are "user:5", "agent:…", "channel:…",
 * "guest:…", "ai-agent-…", a phone's "sip_…", or a bare id.
 */
type Identity = string | null | undefined;

const AI_AGENT_PREFIX = "ai-agent-";
const KIND_PREFIX = /^(user|agent|channel|gu|guest):/;
const UNKNOWN = "unknown";

export function isAiAgentIdentity(identity: Identity): boolean {
  return identity?.trim().toLowerCase().startsWith(AI_AGENT_PREFIX) ?? false;
}

export function aiAgentIdFromIdentity(identity: Identity): string | null {
  return isAiAgentIdentity(identity)
    ? identity?.trim().toLowerCase().slice(AI_AGENT_PREFIX.length) || null
    : null;
}

function toAiAgentIdentity(id: string): string {
  const plain = id.trim().toLowerCase();
  return plain.startsWith(AI_AGENT_PREFIX) ? plain : AI_AGENT_PREFIX + plain;
}

interface WithAttributes {
  attributes: Readonly<Record<string, string>>;
}

/** Agents have no microphone to mute: they tell by an attribute whether they are heard. */
export const isMicAttributeOn = ({ attributes }: WithAttributes): boolean => attributes.mic === "on";

export const isAgentSpeaking = (agent: WithAttributes): boolean =>
  isMicAttributeOn(agent) && agent.attributes["lk.agent.state"] === "speaking";

const identityWithoutName = (identity: string): string => identity.split("|", 1)[0] ?? "";

export function isSipIdentity(identity: Identity): boolean {
  return /^([a-z_]+:)?sip_/i.test(identityWithoutName(identity ?? ""));
}

function bareParticipantId(identity: Identity): string {
  if (identity == null) return UNKNOWN;
  const id = identityWithoutName(identity).replace(KIND_PREFIX, "");
  return isUuid(id) ? id.toLowerCase() : id;
}

/** The same for all devices of a person. */
export function participantKeyFromIdentity(identity: Identity): string {
  if (identity == null) return UNKNOWN;
  const key = identityWithoutName(identity);
  return isAiAgentIdentity(key) ? key.toLowerCase() : key.replace(/^(gu|guest):/, "");
}

export function toCallParticipantId(domain: CallDomain, kind: string, id: Identity): string {
  if (id && isAiAgentIdentity(id)) return toAiAgentIdentity(id);
  const bare = bareParticipantId(id);
  return domain === "global" || bare === UNKNOWN ? bare : `${kind}:${bare}`;
}

export function participantIdFromIdentity(domain: CallDomain, identity: Identity): string {
  const key = participantKeyFromIdentity(identity);
  const isWhole = domain === "global" || key === UNKNOWN || key.includes(":") || isAiAgentIdentity(key);
  return isWhole ? key : `user:${key}`;
}

export function userIdFromUserKey(key: Identity): string | null {
  return key?.startsWith("user:") ? key.slice("user:".length).trim().toLowerCase() || null : null;
}

export function userIdFromParticipantId(id: Identity): string | null {
  if (id == null) return null;
  const isOther = id.includes(":") || isAiAgentIdentity(id);
  return userIdFromUserKey(id) ?? (isOther ? null : id.trim().toLowerCase() || null);
}

export function isIdentityOfUser(identity: Identity, userId: Identity): boolean {
  if (userId == null || isAiAgentIdentity(identity)) return false;
  return !/^(agent|channel):/.test(identity ?? "") && bareParticipantId(identity) === userId;
}

export function parseParticipantIdentity(
  identity: Identity,
  fallbackName = "User",
): { id: string; name: string } {
  if (!identity) return { id: UNKNOWN, name: fallbackName };
  const [key, suffix] = identity.split("|");
  const whole = key || identity;
  const name = nameFrom(suffix) || bareParticipantId(whole) || identity;
  return { id: participantKeyFromIdentity(whole), name };
}

function nameFrom(suffix = ""): string {
  // Some servers put a number there that only tells devices apart.
  if (/^[\da-f]{6,}$/i.test(suffix)) return "";
  try {
    return decodeURIComponent(suffix);
  } catch {
    return suffix;
  }
}
