import { useSyncExternalStore } from "react";
import { formatListTimestamp } from "@/shared/lib/format/dates";
import { onNewMinute } from "@/shared/lib/react/useNowMs";

/** When something happened, as every list tells it. Only this text is drawn again when midnight makes "Вчера" of it. */
export function ListTime({ at }: { at: number | null | undefined }) {
  return useSyncExternalStore(onNewMinute, () => formatListTimestamp(at));
}
