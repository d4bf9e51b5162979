import { useI18n } from "@/shared/lib/i18n/useI18n";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";
import { DEFAULT_BOARD_COLUMNS, OPEN_MARK_CLASS, TABLE_ROW_CLASS } from "./columns";

const ROWS = 9;

export function BoardTableSkeleton() {
  const { t } = useI18n();
  return (
    <SkeletonRegion
      label={t("Загрузка чатов")}
      className="@container h-full overflow-hidden rounded-2xl bg-card"
    >
      <div className={`${TABLE_ROW_CLASS} h-10 font-medium text-muted-foreground text-xs`}>
        {DEFAULT_BOARD_COLUMNS.map(({ id, label, width }) => (
          <span key={id} className={width}>
            {t(label)}
          </span>
        ))}
        <span className={OPEN_MARK_CLASS} />
      </div>
      {Array.from({ length: ROWS }, (_, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: placeholders have no identity but their place
        <div key={row} className={`${TABLE_ROW_CLASS} h-15 border-border/70 border-t`}>
          {DEFAULT_BOARD_COLUMNS.map(({ id, width, placeholder }) => (
            <div key={id} className={width}>
              {placeholder(row)}
            </div>
          ))}
          <span className={OPEN_MARK_CLASS} />
        </div>
      ))}
    </SkeletonRegion>
  );
}
