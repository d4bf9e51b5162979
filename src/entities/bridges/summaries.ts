/*
 * Reduces the dialogs of one bridge to a single list row: unread counts are summed, and date and
 * text come from the dialog with the latest message.
 */
import type { BridgeDialog } from "./records";

/** What a list shows of a whole bridge. */
export interface BridgeTopicsSummary {
  /** Epoch ms. */
  lastDate: number | null;
  lastText: string;
  unread: number;
}

export function summarizeBridgeTopics(dialogs: readonly BridgeDialog[]): BridgeTopicsSummary {
  const unread = dialogs.reduce((sum, dialog) => sum + dialog.unread, 0);
  let newest: BridgeDialog | undefined;
  for (const dialog of dialogs) {
    // A dialog without a message counts as 0 and can't win; of equal dates the earlier dialog
    // stays.
    if ((dialog.last?.at ?? 0) > (newest?.last?.at ?? 0)) newest = dialog;
  }
  if (!newest?.last) return { lastDate: null, lastText: "", unread };
  const { at, text } = newest.last;
  // The title tells which dialog the text is from, so a lone dialog goes without it, and an empty
  // text gets no bare "title: ".
  return { lastDate: at, lastText: text && dialogs.length > 1 ? `${newest.title}: ${text}` : text, unread };
}
