import { UsersRound } from "lucide-react";
import type { ReactNode } from "react";
import type { TeamListEntry } from "@/entities/teams/records";
import { DEFAULT_TEAM_ID } from "@/shared/config/apiBase";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { RailBadge } from "./RailBadge";
import { RailTarget, type RailTargetProps } from "./RailTarget";
import { useTeamUnreadCount } from "./useTeamUnreadCount";

function TeamAvatarItem({
  unreadCount,
  children,
  ...target
}: RailTargetProps & { unreadCount: number; children: ReactNode }) {
  const { isActive } = target;
  return (
    <div className="relative flex h-13 w-full shrink-0 items-center justify-center">
      <span
        className={mergeClassNames(
          "absolute left-0 w-[3px] rounded-r-full bg-primary transition-[height] duration-panel",
          isActive ? "h-6.5" : "h-0",
        )}
      />
      <RailTarget
        {...target}
        className={mergeClassNames("rounded-xl", isActive ? "ring-2 ring-primary/45" : "opacity-92")}
      >
        {children}
        <RailBadge count={unreadCount} />
      </RailTarget>
    </div>
  );
}

interface TeamSwitcherItemProps {
  team: TeamListEntry;
  isActive: boolean;
  onSelect(teamId: string): void;
}

export function TeamSwitcherItem({
  team: { id, name, avatarUrl },
  isActive,
  onSelect,
}: TeamSwitcherItemProps) {
  return (
    <TeamAvatarItem
      label={name}
      isActive={isActive}
      unreadCount={useTeamUnreadCount(id)}
      onClick={() => onSelect(id)}
    >
      <Avatar name={name} src={avatarUrl} className="size-11 rounded-xl text-base" />
    </TeamAvatarItem>
  );
}

/** In place of the workspaces where the service has only one. */
export function TeamsButton({ isActive, onSelect }: { isActive: boolean; onSelect(): void }) {
  const { t } = useI18n();
  return (
    <TeamAvatarItem
      label={t("Команды")}
      isActive={isActive}
      unreadCount={useTeamUnreadCount(DEFAULT_TEAM_ID)}
      onClick={onSelect}
    >
      <span className="flex size-11 items-center justify-center rounded-xl bg-primary-soft text-primary">
        <UsersRound aria-hidden className="size-5" />
      </span>
    </TeamAvatarItem>
  );
}
