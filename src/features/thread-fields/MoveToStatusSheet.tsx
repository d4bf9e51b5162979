/*
 * Lists statuses in a bottom sheet and marks the one the chat has. A tap hands the status to
 * onSelect and closes the sheet in the same step, so nothing here shows whether the save
 * succeeded.
 */
import { statusBadgeTint } from "@/entities/streams/statusTints";
import type { ThreadStatus } from "@/entities/threads/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { FieldSheet, type FieldSheetProps } from "./FieldSheet";
import { StatusDot } from "./StatusDot";

interface MoveToStatusSheetProps extends FieldSheetProps {
  /**
   * Undefined when the chat has no status; then no row is marked and each tap selects.
   */
  currentStatusName: string | undefined;
  statuses: readonly ThreadStatus[];
  /**
   * Whatever it returns is ignored, a promise included.
   */
  onSelect: (status: ThreadStatus) => void;
}

/** Saves on a tap; it doesn't wait for the answer. */
export function MoveToStatusSheet({
  currentStatusName,
  statuses,
  onSelect,
  ...sheet
}: MoveToStatusSheetProps) {
  const { t } = useI18n();
  return (
    <FieldSheet {...sheet} caption={t("Переместить в статус")}>
      <div className="flex flex-col px-2">
        {statuses.map((status) => {
          // The match is by name, the only thing about the current status that the props carry;
          // ids serve just as keys.
          const isCurrent = status.name === currentStatusName;
          return (
            <button
              key={status.id}
              type="button"
              aria-current={isCurrent || undefined}
              onClick={() => {
                // Tapping the current status saves nothing and just closes the sheet.
                if (!isCurrent) onSelect(status);
                sheet.onClose();
              }}
              className={mergeClassNames(
                "flex min-h-13 w-full items-center gap-3 rounded-xl px-3 text-start font-medium text-base outline-none focus-visible:focus-ring active:bg-accent",
                isCurrent && "bg-accent",
              )}
            >
              <span
                className="flex size-6 shrink-0 items-center justify-center rounded-full"
                style={{ backgroundColor: statusBadgeTint(status.color) }}
              >
                <StatusDot color={status.color} className="size-3" />
              </span>
              <span className="min-w-0 flex-1 truncate">{status.name}</span>
              {isCurrent && <span className="font-normal text-muted-foreground text-ui">{t("текущий")}</span>}
            </button>
          );
        })}
      </div>
    </FieldSheet>
  );
}
