/*
 * Puts the filters button beside a sheet that it opens. The open state lives here and is passed to
 * both, so the button can announce it and the sheet can close itself through onOpenChange.
 */
import { useState } from "react";
import { useStreamFilters } from "@/entities/stream-filters/useStreamFilters";
import type { StreamKey } from "@/entities/streams/cache";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { FiltersButton } from "./FiltersButton";

/**
 * A separate chunk, so the button doesn't bring the sheet's code with it.
 */
const StreamFilterSheet = lazyAfterStart(() => import("./StreamFilterSheet"));

/** Opens the filters of a stream on phones. */
export function FilterSheetButton({ teamId, streamId }: StreamKey) {
  const { filters } = useStreamFilters(teamId, streamId);
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <FiltersButton
        filters={filters}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setOpen(true)}
      />
      <StreamFilterSheet teamId={teamId} streamId={streamId} open={isOpen} onOpenChange={setOpen} />
    </>
  );
}
