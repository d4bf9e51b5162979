import type { MessageHandlers } from "@/features/conversation/messageHandlers";
import type { MessageActs } from "@/features/conversation/threadData";

type Act = (messageId: string) => void;

/**
 * What the viewer may do with the messages of a conversation: whatever is missing isn't offered. Keep the object
 * between renders, or all rows are drawn anew.
 */
export interface MessageOffers {
  reply?: Act;
  replyPrivately?: Act;
  /** Begins to edit. */
  edit?: Act;
  pin?: MessageActs["pin"];
  react?: MessageActs["react"];
  remove?: MessageHandlers["onDeleteMessage"];
  /** Also what others wrote. */
  removesOthers?: boolean;
  removeFile?: MessageActs["removeFile"];
  /** "several": in the dialog that takes many at once. */
  forward?: Act | "several";
  publish?: Act;
  showHistory?: Act;
  complain?: MessageActs["complain"];
  retrySend?: MessageActs["retrySend"];
  cancelSend?: MessageActs["cancelSend"];
  /** Ends when the text with its ticked boxes is saved or refused. */
  saveTasks?: (messageId: string, text: string) => Promise<void>;
}
