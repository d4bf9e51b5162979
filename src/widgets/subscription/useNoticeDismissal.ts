import { useState } from "react";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { readLocalJson, writeLocalJson } from "@/shared/lib/storage/localStore";
import type { PersonId } from "@/shared/lib/wire/ids";
import { number, record, text } from "@/shared/lib/wire/record";

/** For so long nobody is told again that he has no subscription. */
const NONE_REDISPLAY_MS = 7 * 86_400_000;

const parseDismissal = record({ key: text("key"), at: number("at") });

const storageKey = (viewerId: PersonId) => `qlo.subscription-notice.v1.${viewerId}`;

/** Whether the viewer has hidden the notice of this kind; null when there is none. */
export function useNoticeDismissal(key: string | null) {
  const viewerId = useViewerUuid();
  const [dismissal, setDismissal] = useState(() =>
    viewerId ? parseDismissal(readLocalJson(storageKey(viewerId))) : null,
  );
  const isDismissed =
    key !== null &&
    dismissal?.key === key &&
    (key !== "none" || Date.now() - dismissal.at < NONE_REDISPLAY_MS);
  return {
    isDismissed,
    dismiss() {
      if (key === null) return;
      const next = { key, at: Date.now() };
      setDismissal(next);
      if (viewerId) writeLocalJson(storageKey(viewerId), next);
    },
  };
}
