import { useState } from "react";
import { useIsUserOnline, useLastSeen } from "@/entities/team-overview/online";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { formatLastSeen, type LastSeenFields } from "@/entities/users/lastSeen";
import { usePresenceStore } from "@/entities/users/presenceStore";
import { useUserPresenceSubscription } from "@/entities/users/realtime";
import { translate } from "@/shared/lib/i18n/translate";
import type { PersonId } from "@/shared/lib/wire/ids";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

interface ProfilePresence {
  uuid: PersonId | null;
  isOnline: boolean;
  lastSeen?: LastSeenFields;
  hasPresence: boolean;
}

/** What an open card says of somebody's presence: the profile's word counts until a newer one arrives. */
export function useShownPresence({ uuid, isOnline, lastSeen, hasPresence }: ProfilePresence): {
  isOnline: boolean;
  lastSeenText: string | null;
} {
  useUserPresenceSubscription(useActiveWorkspaceId(), uuid);
  const [openedAt] = useState(Date.now);
  const isLive = usePresenceStore((state) => state.lastSeen.size > 0);
  const toldAt = usePresenceStore(({ presenceAt }) => presenceAt.get(normalizeWireId(uuid) ?? "")) ?? 0;
  const isOnlineNow = useIsUserOnline(uuid);
  const lastSeenLive = useLastSeen(uuid);

  const isProfileNewer = hasPresence && toldAt < openedAt;
  const isShownOnline = isProfileNewer || !isLive ? isOnline : isOnlineNow;
  if (isShownOnline) return { isOnline: true, lastSeenText: null };
  const fields = isProfileNewer ? (lastSeen ?? lastSeenLive) : (lastSeenLive ?? lastSeen);
  const text = formatLastSeen({ ...fields, isOnline: false });
  return { isOnline: false, lastSeenText: text ?? (hasPresence || isLive ? translate("не в сети") : null) };
}
