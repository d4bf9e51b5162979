import type { ReactNode } from "react";
import { findDraftTextForThread, useThreadDraftsStore } from "@/entities/drafts/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { LineText } from "./LineText";

/** What stands unsent in a chat, in whatever workspace it was written; rows show it in place of the last message. */
export function useDraftPreview(threadId: string, { enabled }: { enabled: boolean }): ReactNode {
  const { t } = useI18n();
  const draft = useThreadDraftsStore(({ drafts }) => enabled && findDraftTextForThread(drafts, threadId));
  return draft ? (
    <LineText label={<span className="text-destructive">{t("Черновик:")}</span>} text={draft} />
  ) : undefined;
}
