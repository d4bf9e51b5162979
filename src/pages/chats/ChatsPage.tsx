import { MessagesSquare } from "lucide-react";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useOpenSidebarItem } from "@/features/sidebar-items/useOpenSidebarItem";
import { useSidebarItems } from "@/features/sidebar-items/useSidebarItems";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { EmptyState } from "@/shared/ui/EmptyState";
import { MobilePageHeader } from "@/shared/ui/MobilePageHeader";
import { UnifiedSidebarList } from "@/widgets/sidebar/UnifiedSidebarList";

export default function ChatsPage() {
  const { t } = useI18n();
  if (useIsMobileLayout()) return <PhoneChatList />;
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

function PhoneChatList() {
  const { t } = useI18n();
  const teamId = useActiveWorkspaceId();
  const { items, retry, ...list } = useSidebarItems(teamId);
  const open = useOpenSidebarItem(teamId);
  return (
    <div className="flex h-full flex-col">
      <MobilePageHeader title={t("Чаты")} showBack={false} />
      <div className="min-h-0 flex-1 overflow-y-auto rounded-t-2xl bg-card px-2 pt-2 pb-[calc(84px+env(safe-area-inset-bottom))]">
        <UnifiedSidebarList
          {...list}
          items={items}
          activeItemId={null}
          onOpen={open}
          onRetry={retry}
          teamId={teamId}
          density="comfortable"
        />
      </div>
    </div>
  );
}
