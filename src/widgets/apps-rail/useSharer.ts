import { installationOwner } from "@/entities/apps/access";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { selectTeamUsers } from "@/entities/team-overview/selectors";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { translate } from "@/shared/lib/i18n/translate";

/** Who has shared the app with the viewer; null for his own. */
export function useSharer({ app, sharedRole }: InstalledAppTile) {
  const { data: users = [] } = useTeamOverviewSelect(useActiveWorkspaceId(), selectTeamUsers);
  const owner = sharedRole && installationOwner(app, users);
  return owner ? { name: owner.name ?? translate("Коллега"), avatarUrl: owner.avatarUrl } : null;
}
