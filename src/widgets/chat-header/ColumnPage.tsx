import { X } from "lucide-react";
import type { ReactNode } from "react";
import { useNavigate } from "react-router";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { NOTICE_ROOM_CLASS } from "@/shared/ui/chatStyles";
import { MobilePageHeader } from "@/shared/ui/MobilePageHeader";
import { WindowButton } from "./WindowButton";

interface ColumnPageProps {
  title: string;
  /** Where one gets without choosing anything. */
  backTo: string;
  /** Holds tiles beside each other. */
  isWide?: boolean;
  children: ReactNode;
}

/** A page of one column, in which something of the workspace is chosen or set up. */
export function ColumnPage({ title, backTo, isWide = false, children }: ColumnPageProps) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const isMobile = useIsMobileLayout();
  return (
    <div className="flex h-full flex-col">
      <MobilePageHeader title={title} backTo={backTo} />
      {!isMobile && (
        <header
          className={`${NOTICE_ROOM_CLASS} grid h-header shrink-0 grid-cols-[1fr_auto_1fr] items-center gap-3`}
        >
          <WindowButton icon={X} label={t("Закрыть")} onClick={() => void navigate(backTo)} />
          <h1 className="font-semibold text-sm">{title}</h1>
        </header>
      )}
      <div className="min-h-0 flex-1 overflow-y-auto px-3 pt-1 pb-8 [scrollbar-gutter:stable]">
        <div
          className={`mx-auto flex min-h-full w-full flex-col gap-3 ${isWide ? "max-w-320" : "max-w-205"}`}
        >
          {children}
        </div>
      </div>
    </div>
  );
}
