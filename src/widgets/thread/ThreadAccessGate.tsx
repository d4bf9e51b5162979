import { MessageCircleX } from "lucide-react";
import type { ReactNode } from "react";
import { useThreadData } from "@/features/conversation/threadData";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { EmptyState } from "@/shared/ui/EmptyState";

/** Says why a chat can't be shown instead of showing a broken one. */
export function ThreadAccessGate({ children }: { children: ReactNode }) {
  const { t } = useI18n();
  const { accessDenied, detailsError } = useThreadData();
  if (accessDenied) {
    return (
      <EmptyState
        icon={MessageCircleX}
        title={t("Нет доступа")}
        description={t("Чат находится в команде, к которой у вас нет доступа.")}
      />
    );
  }
  if (isAccessLostError(detailsError)) {
    return (
      <EmptyState
        icon={MessageCircleX}
        title={t("Чат недоступен")}
        description={t("Возможно, чат был удалён или у вас больше нет к нему доступа")}
      />
    );
  }
  return children;
}
