import { Settings } from "lucide-react";
import { NavLink } from "react-router";
import { useStreamAccess } from "@/entities/streams/access";
import { useAdministeredStreamIds } from "@/entities/streams/queries";
import { useTeamsStore } from "@/entities/teams/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { settingsPath } from "@/shared/lib/routes/paths";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { NAV_ITEM_ACTIVE_CLASS } from "@/shared/ui/navRow";

/** Whose lists these are, and the way to what can be set of the workspace. */
export function TeamHeader({ teamId, onNavigate }: { teamId: string; onNavigate?: () => void }) {
  const { t } = useI18n();
  const team = useTeamsStore(({ list }) => list.find(({ id }) => id === teamId));
  const { isTeamAdmin } = useStreamAccess(teamId, null);
  const hasOwnStream = useAdministeredStreamIds(teamId).size > 0;
  const name = team?.name || t("Тима");
  return (
    <div className="flex h-8 shrink-0 items-center gap-2 ps-2 max-md:h-touch">
      <Avatar name={name} src={team?.avatarUrl} size="sm" className="rounded-md" />
      <span title={name} className="min-w-0 flex-1 truncate font-semibold text-sm">
        {name}
      </span>
      {(isTeamAdmin || hasOwnStream) && (
        <NavLink
          to={settingsPath()}
          viewTransition
          aria-label={t("Настройки")}
          title={t("Настройки")}
          onClick={onNavigate}
          className={({ isActive }) =>
            mergeClassNames(
              "relative flex size-8 items-center justify-center rounded-lg outline-none focus-visible:focus-ring max-md:size-touch",
              isActive
                ? NAV_ITEM_ACTIVE_CLASS
                : "text-muted-foreground hover:bg-accent hover:text-foreground",
            )
          }
        >
          <Settings aria-hidden className="size-4" />
        </NavLink>
      )}
    </div>
  );
}
