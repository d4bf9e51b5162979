import { MessagesSquare } from "lucide-react";
import { MobileHomePage } from "@/pages/mobile-home/MobileHomePage";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { EmptyState } from "@/shared/ui/EmptyState";

/** No chat is open yet: phones show the list of them, which wide screens have beside the page. */
export default function HomePage() {
  const { t } = useI18n();
  if (useIsMobileLayout()) return <MobileHomePage />;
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
