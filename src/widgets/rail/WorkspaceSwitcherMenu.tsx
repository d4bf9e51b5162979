import { X } from "lucide-react";
import { usePersonalUnreadTotal } from "@/entities/personal-chats/queries";
import { useViewerStore } from "@/entities/users/viewerStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { ProfileAvatarItem } from "./ProfileAvatarItem";
import { TeamList } from "./TeamList";

interface WorkspaceSwitcherMenuProps {
  activeTeamId: string | null;
  /** What the drawer shows beside the menu. */
  section: "team" | "inbox";
  inboxActive?: boolean;
  onSelectTeam(teamId: string): void;
  onToggleInbox(): void;
  onAddTeam(): void;
  onClose(): void;
}

/** The workspaces on a phone, at the edge of the drawer. */
export function WorkspaceSwitcherMenu({
  activeTeamId,
  section,
  inboxActive = false,
  onSelectTeam,
  onToggleInbox,
  onAddTeam,
  onClose,
}: WorkspaceSwitcherMenuProps) {
  const { t } = useI18n();
  const viewer = useViewerStore((state) => state.viewer);
  return (
    <nav
      aria-label={t("Команды")}
      className="flex h-full w-16 shrink-0 flex-col items-center gap-2 pt-[env(safe-area-inset-top)]"
    >
      <Button variant="ghost" aria-label={t("Закрыть меню")} onClick={onClose} className="size-touch px-0">
        <X aria-hidden className="size-5" />
      </Button>
      <ProfileAvatarItem
        name={viewer?.name || t("Личка")}
        avatarUrl={viewer?.avatarUrl}
        unreadCount={usePersonalUnreadTotal()}
        showPresence
        label={t("Личка")}
        title={t("Личка · чаты")}
        isActive={inboxActive}
        onClick={onToggleInbox}
      />
      <div className="no-scrollbar flex min-h-0 w-full flex-1 flex-col items-center overflow-y-auto pt-1.5 pb-[calc(12px+env(safe-area-inset-bottom))]">
        <TeamList
          activeTeamId={section === "team" ? activeTeamId : null}
          onSelect={onSelectTeam}
          onAdd={onAddTeam}
        />
      </div>
    </nav>
  );
}
