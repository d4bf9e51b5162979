import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { uploadErrorText } from "@/entities/uploads/texts";
import { updateCurrentUser } from "@/entities/users/api";
import { userCache } from "@/entities/users/cache";
import { useViewerStore } from "@/entities/users/viewerStore";
import { offers } from "@/shared/config/contours";
import { failureText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { bustImageCache } from "@/shared/lib/media-cache/bustImageCache";
import { queryKindOf } from "@/shared/lib/query/queryKinds";
import { appToast } from "@/shared/lib/toast";

const selectNothing = () => null;

/** The viewer's own name and photo. A save that fails says so itself, and rejects. */
export function useProfileSettings() {
  const client = useQueryClient();
  const name = useViewerStore((state) => state.viewer?.name ?? "");
  const avatarUrl = useViewerStore((state) => state.viewer?.avatarUrl ?? null);
  // Where everybody shares one workspace, that is where the name comes from.
  const overview = useTeamOverviewSelect(useActiveWorkspaceId(), selectNothing);
  const isAwaited = name === "" && !offers("workspaces");

  return {
    name,
    avatarUrl,
    isLoading: isAwaited && overview.isLoading,
    isError: isAwaited && overview.isError,
    retry: () => void overview.refetch(),
    saveName: (changed: string) => save(client, { name: changed }),
    // Without the name: on another device it may have been changed since.
    saveAvatar: (avatar: File) => save(client, { avatar }),
  };
}

async function save(client: QueryClient, change: { name?: string; avatar?: File }): Promise<void> {
  try {
    const saved = await updateCurrentUser(change);
    const { setName, setAvatar } = useViewerStore.getState();
    // The answer may tell only of what was changed, or nothing.
    if (saved.name) setName(saved.name);
    if (change.avatar && saved.avatarUrl) setAvatar(bustImageCache(saved.avatarUrl));
    userCache.refetchByIdSoon(client, saved.uuid);
    void client.invalidateQueries({ predicate: ({ queryKey }) => queryKindOf(queryKey).showsPeople });
  } catch (error) {
    appToast.error(uploadErrorText(error, failureText(error, translate("Ошибка обновления профиля"))));
    throw error;
  }
}
