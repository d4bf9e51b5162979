import { useMemo, useState } from "react";
import { buildStatusChips } from "@/widgets/stream-header/StatusRail";
import type { ShownChats } from "./useShownChats";

/** By which status a list of chats is narrowed, where it has no columns for them. */
export function useChosenStatus({ statuses, list }: Pick<ShownChats, "statuses" | "list">) {
  const chips = useMemo(() => buildStatusChips(statuses, list), [statuses, list]);
  const [chosenId, onSelect] = useState<string | null>(null);
  // An administrator may have taken the chosen one away.
  const activeStatusId = chips.some(({ id }) => id === chosenId) ? chosenId : null;
  return { chips, activeStatusId, onSelect };
}
