/*
 * Joins the filters button to a popover that holds the editing panel. The panel gets just the ids
 * of the stream, while the button gets the filters read here.
 */
import { useStreamFilters } from "@/entities/stream-filters/useStreamFilters";
import type { StreamKey } from "@/entities/streams/cache";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import { FiltersButton } from "./FiltersButton";

/**
 * Loaded as a separate chunk, so the panel's code stays out of the chunk that shows the button.
 */
const FiltersPanel = lazyAfterStart(() => import("./FiltersPanel"));

/** Edits the filters of a stream on wide screens. */
export function ChatFiltersPopover({ teamId, streamId }: StreamKey) {
  const { t } = useI18n();
  // Read outside the panel, so the button can show its count before the popover has been opened.
  const { filters } = useStreamFilters(teamId, streamId);
  return (
    <Popover>
      <PopoverTrigger render={<FiltersButton filters={filters} />} />
      <PopoverContent align="end" sideOffset={6} aria-label={t("Фильтры")} className="w-80 gap-0 p-2">
        <FiltersPanel teamId={teamId} streamId={streamId} />
      </PopoverContent>
    </Popover>
  );
}
