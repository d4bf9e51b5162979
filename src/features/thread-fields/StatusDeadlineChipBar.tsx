/*
 * Shows the chat's status and deadline as two chips that scroll sideways when they don't fit. It
 * opens nothing itself: each tap goes to the parent through a callback.
 */
import { Calendar, ChevronDown } from "lucide-react";
import { statusTint } from "@/entities/streams/statusTints";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { StatusDot } from "./StatusDot";

interface StatusDeadlineChipBarProps {
  statusName: string;
  statusColor?: string | null;
  /**
   * An empty string shows the words for no deadline, both in the chip and in its accessible name.
   */
  deadlineLabel: string;
  deadlineClassName?: string;
  /**
   * False removes the deadline chip entirely; left out, it counts as true.
   */
  showDeadline?: boolean;
  onStatusTap: () => void;
  onDeadlineTap: () => void;
}

/**
 * The empty after layer reaches past the chip above and below, which makes the tap area taller
 * than the chip looks. The bar scrolls its overflow, so its vertical padding has to leave room for
 * that layer.
 */
const CHIP_CLASS =
  "relative flex h-8 shrink-0 items-center gap-1.5 rounded-full border px-3 font-medium text-ui outline-none after:absolute after:-inset-y-1.5 after:inset-x-0 focus-visible:focus-ring";

/** Where a chat stands, under its header on phones. */
export function StatusDeadlineChipBar({
  statusName,
  statusColor,
  deadlineLabel,
  deadlineClassName = "",
  showDeadline = true,
  onStatusTap,
  onDeadlineTap,
}: StatusDeadlineChipBarProps) {
  const { t } = useI18n();
  return (
    <div className="-mt-px flex shrink-0 items-center gap-2 bg-background overflow-x-auto border-b px-3 py-1.5 [scrollbar-width:none]">
      <button
        type="button"
        aria-label={`${t("Статус")}: ${statusName}`}
        aria-haspopup="dialog"
        onClick={onStatusTap}
        className={CHIP_CLASS}
        style={{
          backgroundColor: statusTint(statusColor, 0.125),
          borderColor: statusTint(statusColor, 0.25),
        }}
      >
        <StatusDot color={statusColor} />
        {statusName}
        <ChevronDown aria-hidden className="size-3.5 text-muted-foreground" />
      </button>
      {showDeadline && (
        <button
          type="button"
          aria-label={`${t("Дедлайн")}: ${deadlineLabel || t("Не установлен")}`}
          aria-haspopup="dialog"
          onClick={onDeadlineTap}
          className={`${CHIP_CLASS} border-transparent bg-accent ${deadlineClassName}`}
        >
          <Calendar aria-hidden className="size-3.5" />
          {deadlineLabel || t("Не установлен")}
        </button>
      )}
    </div>
  );
}
