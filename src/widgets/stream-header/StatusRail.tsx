import type { StreamStatus } from "@/entities/streams/records";
import type { StreamThreadsPageData } from "@/entities/streams/threadRows";
import { attachHorizontalWheelScroll } from "@/shared/lib/gestures/horizontalWheelScroll";
import { translate } from "@/shared/lib/i18n/translate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Chip } from "@/shared/ui/pickers/Chip";

interface StatusChip {
  /** Null is for the chats of every status. */
  id: string | null;
  label: string;
  /** Null while the list loads. */
  count: number | null;
  color?: string;
}

export function buildStatusChips(
  statuses: readonly StreamStatus[],
  list: StreamThreadsPageData | undefined,
): StatusChip[] {
  const counts = new Map(list?.statuses?.map(({ id, threadCount }) => [id, threadCount]));
  return [
    { id: null, label: translate("Все"), count: list?.totalCount ?? null },
    ...statuses
      .filter(({ enabled }) => enabled)
      .sort((a, b) => a.position - b.position)
      .map(({ id, name, color }) => ({ id, label: name, count: list ? (counts.get(id) ?? 0) : null, color })),
  ];
}

interface StatusRailProps {
  chips: readonly StatusChip[];
  activeStatusId: string | null;
  onSelect: (statusId: string | null) => void;
}

/** Narrows a list of chats to one status. */
export function StatusRail({ chips, activeStatusId, onSelect }: StatusRailProps) {
  const { t } = useI18n();
  if (chips.length <= 1) return null;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset holds fields, this filters a list
    <div
      ref={attachHorizontalWheelScroll}
      role="group"
      aria-label={t("Статусы")}
      className="flex h-10 shrink-0 items-center gap-1.5 overflow-x-auto px-2.5 [scrollbar-width:none]"
    >
      {chips.map(({ id, label, count, color }) => (
        <Chip
          key={id}
          label={label}
          count={count}
          isCountLoading={count === null}
          dotColor={color}
          isActive={id === activeStatusId}
          onClick={({ currentTarget }) => {
            currentTarget.scrollIntoView({ block: "nearest", inline: "center", behavior: "smooth" });
            onSelect(id);
          }}
          // The row is the target, also above and below the pill.
          className="before:absolute before:-inset-x-0.5 before:-inset-y-2"
        />
      ))}
    </div>
  );
}
