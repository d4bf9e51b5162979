import { MessagesSquare } from "lucide-react";
import { Navigate } from "react-router";
import { useFoldersAvailable } from "@/entities/folders/queries";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { MobileHomePage } from "@/pages/mobile-home/MobileHomePage";
import { offers } from "@/shared/config/contours";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { mePath } from "@/shared/lib/routes/paths";
import { EmptyState } from "@/shared/ui/EmptyState";
import { FolderBoard } from "@/widgets/folder-board/FolderBoard";

/** No chat is open yet: phones show the list of them, wide screens the folders beside it. */
export default function HomePage() {
  const { t } = useI18n();
  const teamId = useActiveWorkspaceId();
  const hasFolders = useFoldersAvailable(teamId);
  const isMobile = useIsMobileLayout();
  // Whoever is in no workspace has only his own chats.
  if (!teamId && offers("personalSpace")) return <Navigate replace to={mePath()} />;
  if (isMobile) return <MobileHomePage />;
  if (teamId && hasFolders) return <FolderBoard key={teamId} teamId={teamId} />;
  return (
    <div className="flex h-full">
      <EmptyState
        icon={MessagesSquare}
        title={t("Выберите чат или команду")}
        description={t("Откройте чат или команду в сайдбаре слева.")}
      />
    </div>
  );
}
