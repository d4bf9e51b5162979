import { skipToken, useQuery, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { offers } from "@/shared/config/contours";
import { safeMediaUrl } from "@/shared/lib/safeUrl";
import type { PersonId } from "@/shared/lib/wire/ids";
import { fetchBlockedUsers, fetchUserProfile, updateUsername } from "./api";
import { userBlocksCache, userCache } from "./cache";
import type { LastSeenFields } from "./lastSeen";
import { useViewerUuid } from "./viewerStore";

interface Enabled {
  enabled?: boolean;
}

export function useUserProfileQuery(userId: PersonId | null, { enabled = true }: Enabled = {}) {
  const isEnabled = enabled && userId !== null;
  const { data, isLoading, isError } = useQuery({
    queryKey: userCache.keys.byId(userId),
    queryFn: userId === null ? skipToken : ({ signal }) => fetchUserProfile(userId, signal),
    enabled: isEnabled,
    // No event tells of a changed profile.
    refetchOnWindowFocus: "always",
    // Somebody whom the service does not know is told at once.
    retry: false,
  });
  return { profile: data ?? null, isLoading: isEnabled && isLoading, isError };
}

/** What the card of a person shows, at first from what the place that opened it knows. */
export function useUserCardProfile(
  userId: PersonId | null,
  fallback: { name: string; avatarUrl?: string | null; isOnline?: boolean },
  options?: Enabled,
): {
  uuid: PersonId | null;
  name: string;
  avatarUrl: string | null;
  username: string | null;
  isOnline: boolean;
  lastSeen?: LastSeenFields;
  /** The profile itself tells who is online. */
  hasPresence: boolean;
  isLoading: boolean;
  isError: boolean;
  isSelf: boolean;
} {
  const viewerId = useViewerUuid();
  const { profile, isLoading, isError } = useUserProfileQuery(userId, options);
  return {
    uuid: userId,
    name: profile?.name || fallback.name,
    avatarUrl: profile?.avatarUrl ?? safeMediaUrl(fallback.avatarUrl),
    username: profile?.username ?? null,
    isOnline: profile?.isOnline ?? fallback.isOnline ?? false,
    ...(profile?.lastSeen && { lastSeen: profile.lastSeen }),
    hasPresence: profile?.isOnline !== undefined,
    isLoading,
    isError,
    isSelf: userId !== null && userId === viewerId,
  };
}

/** Only the workspace that everybody shares keeps blocks. */
export function useUserBlocks({ enabled = true }: Enabled = {}) {
  const { data, isLoading, isError, refetch } = useQuery({
    queryKey: userBlocksCache.keys.list,
    queryFn: async ({ signal }) => ({ blocks: await fetchBlockedUsers(signal) }),
    enabled: enabled && offers("blocking"),
  });
  return { blocks: data?.blocks, isLoading, isError, refetch };
}

export function useOwnUsername() {
  const client = useQueryClient();
  const viewerId = useViewerUuid();
  const { profile, isLoading } = useUserProfileQuery(viewerId);
  const [isSaving, setIsSaving] = useState(false);

  const save = async (username: string): Promise<string | null> => {
    setIsSaving(true);
    try {
      const saved = await updateUsername(username);
      if (viewerId) userCache.setUsername(client, viewerId, saved);
      return saved;
    } finally {
      setIsSaving(false);
    }
  };
  return {
    username: profile?.username,
    isSupported: profile?.username !== undefined,
    isLoading,
    save,
    isSaving,
  };
}
