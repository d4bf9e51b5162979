import { ArrowDownUp } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "@/shared/ui/DropdownMenu";
import type { BoardSortState, KanbanSortField } from "./kanbanSort";

const FIELDS: { field: KanbanSortField | null; label: string }[] = [
  { field: null, label: "Без сортировки" },
  { field: "title", label: "По названию" },
  { field: "deadline", label: "По дедлайну" },
  { field: "kanban_status_position", label: "По статусу" },
  { field: "created_date", label: "По дате создания" },
  { field: "updated_date", label: "По обновлению" },
];

interface BoardSortControlProps {
  sort: BoardSortState;
  onChange: (sort: BoardSortState) => void;
}

export function BoardSortControl({ sort, onChange }: BoardSortControlProps) {
  const { t } = useI18n();
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        title={t("Сортировка чатов")}
        aria-label={t("Сортировка чатов")}
        className="relative flex size-9 items-center justify-center rounded-full text-muted-foreground outline-none transition-colors duration-hover hover:bg-accent hover:text-foreground focus-visible:focus-ring data-popup-open:text-primary"
      >
        <ArrowDownUp aria-hidden className={sort.field ? "size-[18px] text-primary" : "size-[18px]"} />
        {sort.field && (
          <span aria-hidden className="absolute top-1.5 right-1.5 size-1.5 rounded-full bg-primary" />
        )}
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" sideOffset={6} className="w-52">
        <DropdownMenuRadioGroup
          value={sort.field}
          onValueChange={(field: BoardSortState["field"]) => onChange({ ...sort, field })}
        >
          <DropdownMenuLabel>{t("Сортировка")}</DropdownMenuLabel>
          {FIELDS.map(({ field, label }) => (
            <DropdownMenuRadioItem key={field} value={field}>
              {t(label)}
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuRadioGroup>
        {sort.field && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuRadioGroup
              aria-label={t("Направление")}
              value={sort.type}
              onValueChange={(type: BoardSortState["type"]) => onChange({ ...sort, type })}
            >
              <DropdownMenuRadioItem value="ASC">{t("По возр.")}</DropdownMenuRadioItem>
              <DropdownMenuRadioItem value="DESC">{t("По убыв.")}</DropdownMenuRadioItem>
            </DropdownMenuRadioGroup>
          </>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
