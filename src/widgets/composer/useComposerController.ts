import type { ConversationTarget } from "@/entities/drafts/api";
import type { BroadcastRecipient } from "@/features/conversation/broadcastStore";
import type { ComposerValue } from "@/features/conversation/composerValue";
import type { ThreadMessageView } from "@/features/conversation/messageView";
import type { ThreadCallbacks } from "@/features/conversation/threadCallbacks";
import type { BroadcastState } from "@/features/conversation/useBroadcastState";
import type { MentionSourcesInputs } from "@/features/text-input/useMentionSources";
import type { ThreadResource } from "@/shared/lib/addresses/threadPaths";

type Id = string | number;

export interface ComposerControllerInputs {
  /** Where the service keeps the draft; null where it keeps none. */
  draftAddress: ConversationTarget | null;
  teamId: string;
  threadId: Id;
  streamId?: Id | null;
  resource?: ThreadResource;
  threadName: string;
  isGuestThread: boolean;
  resolvedCallbacks: ThreadCallbacks;
  /** Takes a message where the conversation has no `onSend`. */
  onFallbackSend?: (message: ThreadMessageView) => void;
  messages: readonly ThreadMessageView[];

  participants?: MentionSourcesInputs["threadParticipants"];
  availableParticipants?: MentionSourcesInputs["teamParticipants"];
  /** Who can be mentioned, where that isn't the same as who takes part. */
  mentionParticipants?: MentionSourcesInputs["threadParticipants"];
  threadDocuments?: MentionSourcesInputs["threadDocuments"];
  threadContacts?: MentionSourcesInputs["threadContacts"];
  threadRelations?: MentionSourcesInputs["threadRelations"];
  /** The bots of the thread's apps. */
  threadApps?: MentionSourcesInputs["threadDigitalUsers"];

  isBroadcastEnabled: boolean;
  broadcastRecipients: readonly BroadcastRecipient[];
}

/** All of the composer's value but what the screen adds: the channels, and the panel of pinned messages. */
export interface ComposerController
  extends Omit<
    ComposerValue,
    keyof BroadcastState | "pinnedPanelOpen" | "setPinnedPanelOpen" | "sendSticker"
  > {
  /** Missing where stickers can't be sent. */
  handleSendSticker: ComposerValue["sendSticker"];
}

export function useComposerController(_inputs: ComposerControllerInputs): ComposerController {
  throw new Error("useComposerController is not there yet");
}
