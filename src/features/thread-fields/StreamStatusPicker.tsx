import { ChevronLeft } from "lucide-react";
import { useStreamStatusesQuery } from "@/entities/streams/queries";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { DropdownMenuGroup, DropdownMenuItem, DropdownMenuLabel } from "@/shared/ui/DropdownMenu";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";
import { StatusDot } from "./StatusDot";

interface StreamStatusPickerProps {
  teamId: string;
  streamId: string;
  streamTitle: string;
  onPick: (statusId: string) => void;
  onBack: () => void;
}

/** The statuses of a stream that a chat goes to. Stands in a menu, in place of the streams. */
export function StreamStatusPicker({
  teamId,
  streamId,
  streamTitle,
  onPick,
  onBack,
}: StreamStatusPickerProps) {
  const { t } = useI18n();
  const { data, isLoading } = useStreamStatusesQuery(teamId, streamId);
  const statuses = data?.filter(({ enabled }) => enabled).toSorted((a, b) => a.position - b.position);
  return (
    <DropdownMenuGroup>
      <DropdownMenuItem closeOnClick={false} onClick={onBack} ref={takeKeyboard}>
        <ChevronLeft aria-hidden className="rtl:rotate-180" />
        {t("Назад")}
      </DropdownMenuItem>
      <DropdownMenuLabel className="max-w-64 truncate">
        {t("Статус в «{{stream}}»", { stream: streamTitle })}
      </DropdownMenuLabel>
      {isLoading && (
        <div role="status" aria-label={t("Загрузка статусов…")} className="flex flex-col gap-2 p-2">
          <Skeleton className="h-4 w-32" />
          <Skeleton className="h-4 w-24" />
          <Skeleton className="h-4 w-28" />
        </div>
      )}
      {!isLoading && !statuses?.length && (
        <p className="max-w-64 px-2 py-1.5 text-muted-foreground text-ui">
          {t("В команде нет доступных статусов")}
        </p>
      )}
      {statuses?.map(({ id, name, color }) => (
        <DropdownMenuItem key={id} onClick={() => onPick(id)}>
          <StatusDot color={color} />
          <span className="max-w-64 truncate">{name}</span>
        </DropdownMenuItem>
      ))}
    </DropdownMenuGroup>
  );
}

/** The entry that was pressed is gone. */
const takeKeyboard = (element: HTMLElement | null) => element?.focus({ preventScroll: true });
