/*
 * Reads the people of a call from wire data and merges such lists with those already known.
 * `readCallRoster` flattens the lists by kind into participants, filling absent names and pictures
 * from the workspace's members. `mergeServerRoster` then decides, by what this window can see for
 * itself, how far the service may add or remove people, and leaves the merging to
 * `mergeCallRoster`.
 */
import type { CallParticipant } from "@/shared/lib/call-media/callParticipant";
import {
  type CallDomain,
  isSipIdentity,
  toCallParticipantId,
  userIdFromUserKey,
} from "@/shared/lib/call-media/identities";
import { translate } from "@/shared/lib/i18n/translate";
import { asRecord, parseList, withoutAbsent } from "@/shared/lib/wire/fields";
import { filledText, flag, memberId, record, text, url } from "@/shared/lib/wire/record";
import { memberOfCall } from "./memberOfCall";
import type { CallEntry } from "./store";

const KINDS = { users: "user", agents: "agent", channels: "channel", digital_users: "digital_user" };

const parseParticipant = record({
  id: memberId("id").orNull,
  name: filledText("name").orNull,
  avatarUrl: url("avatarUrl", "avatar_url").orNull,
  isAudioMuted: flag("audioMuted", "audio_muted").optional,
  kind: text("kind").or(""),
  sipStatus: text("sip_status").or(""),
});

/** Everybody in a call, as its events and the lists of conversations name them. */
export function readCallRoster(value: unknown, domain: CallDomain, teamId?: string): CallParticipant[] {
  const lists = asRecord(value);
  // The order of `KINDS` is the order of the result: users come first, then agents, channels and
  // digital users.
  return Object.entries(KINDS).flatMap(([list, kind]) =>
    parseList(lists?.[list], (wire) => toCallParticipant(wire, { domain, teamId, kind })),
  );
}

function toCallParticipant(
  value: unknown,
  { domain, teamId, kind }: { domain: CallDomain; teamId?: string; kind: string },
): CallParticipant | null {
  const wire = parseParticipant(value);
  if (!wire) return null;
  const participantId = toCallParticipantId(domain, kind, wire.id);
  const member = memberOfCall(teamId, userIdFromUserKey(participantId));
  // Any one of the three signs is enough. A false is turned into undefined below, because
  // `mergeCallRoster` joins with `??`, and a false would overwrite an earlier true.
  const isPhone = wire.kind.toLowerCase() === "phone" || wire.sipStatus !== "" || isSipIdentity(wire.id);
  return withoutAbsent({
    id: participantId,
    name: wire.name ?? member?.name ?? translate("call.participantFallback"),
    avatarUrl: wire.avatarUrl ?? member?.avatarUrl ?? null,
    isAudioMuted: wire.isAudioMuted,
    isPhone: isPhone || undefined,
  });
}

interface MergeOptions {
  /** The incoming names and pictures are the better ones. */
  preferUpdate?: boolean;
  preserveExistingMissing?: boolean;
  updateExistingOnly?: boolean;
}

/** Whoever was there keeps his place. */
export function mergeCallRoster(
  existing: readonly CallParticipant[],
  incoming: readonly CallParticipant[],
  { preferUpdate = false, preserveExistingMissing = false, updateExistingOnly = false }: MergeOptions = {},
): CallParticipant[] {
  // If an id comes twice, the later entry wins.
  const news = new Map(incoming.map((one) => [one.id, one]));
  const stayed = existing.flatMap((old) => {
    const update = news.get(old.id);
    // What is left in the map after this pass are the newcomers, which are appended at the end.
    news.delete(old.id);
    if (!update) return preserveExistingMissing ? old : [];
    // The preference concerns names and pictures only; the mute and phone flags take the update's
    // value whenever it has one. Names are joined with `||`, so an empty one gives way to the
    // other side's.
    const [first, second] = preferUpdate ? [update, old] : [old, update];
    return withoutAbsent({
      id: old.id,
      name: first.name || second.name,
      avatarUrl: first.avatarUrl ?? second.avatarUrl ?? null,
      isMuted: update.isMuted ?? old.isMuted,
      isAudioMuted: update.isAudioMuted ?? old.isAudioMuted,
      isPhone: update.isPhone ?? old.isPhone,
    });
  });
  // With A and B known and B and C incoming, the defaults give B, C. `preserveExistingMissing`
  // gives A, B, C, and `updateExistingOnly` together with it gives A, B.
  return updateExistingOnly ? stayed : [...stayed, ...news.values()];
}

/** Who is in the media room or the call window knows better than the service who else is there. */
export function mergeServerRoster(
  call: CallEntry | undefined,
  incoming: readonly CallParticipant[],
): CallParticipant[] {
  // If the people are seen here, the service only improves their details. If the window is
  // connected but the media room hasn't told its roster yet, the service may add people but not
  // remove them. Otherwise its list decides who is there.
  const isSeen = Boolean((call?.isConnected && call.hasLiveKitRoster) || call?.hasWindowRoster);
  return mergeCallRoster(call?.participants ?? [], incoming, {
    preferUpdate: true,
    preserveExistingMissing: isSeen || call?.isConnected,
    updateExistingOnly: isSeen,
  });
}
