import { MessagesSquare } from "lucide-react";
import { useParams } from "react-router";
import { useTeamScopedViewerId } from "@/entities/team-overview/memberIds";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { MobileHomePage } from "@/pages/mobile-home/MobileHomePage";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { EmptyState } from "@/shared/ui/EmptyState";
import { ChatRoom } from "./ChatRoom";

/** The chat that the address names; without one, on phones, the list of them. */
export default function ChatsPage() {
  const teamId = useActiveWorkspaceId();
  const chatId = normalizeWireId(useParams().chatId);
  const currentUserId = useTeamScopedViewerId();
  const isMobile = useIsMobileLayout();
  if (teamId && chatId) return <ChatRoom teamId={teamId} chatId={chatId} currentUserId={currentUserId} />;
  return isMobile ? <MobileHomePage /> : <NoChatSelectedState />;
}

function NoChatSelectedState() {
  const { t } = useI18n();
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
