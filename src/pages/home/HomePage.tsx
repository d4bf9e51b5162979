import { MessagesSquare } from "lucide-react";
import { useFoldersAvailable } from "@/entities/folders/queries";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { MobileHomePage } from "@/pages/mobile-home/MobileHomePage";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { EmptyState } from "@/shared/ui/EmptyState";
import { FolderBoard } from "@/widgets/folder-board/FolderBoard";

/** No chat is open yet: phones show the list of them, wide screens the folders beside it. */
export default function HomePage() {
  const { t } = useI18n();
  const teamId = useActiveWorkspaceId();
  const hasFolders = useFoldersAvailable(teamId);
  if (useIsMobileLayout()) return <MobileHomePage />;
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
