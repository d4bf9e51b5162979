/*
 * Opens a dialog for a message that was asked to be published and sends it to the chosen channels.
 * The request comes from usePublishRequests as a message id; consume clears it, which closes the
 * dialog. The recipients are local to the dialog, apart from those the composer uses for the next
 * message.
 */
import { useEffect, useState } from "react";
import type { BroadcastRecipient } from "@/features/conversation/broadcastStore";
import { useThreadData } from "@/features/conversation/threadData";
import { usePublishToChannels } from "@/features/message-actions/usePublishToChannels";
import { usePublishRequests } from "@/features/relations/publishRequests";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Dialog, DialogContent, DialogFooter, DialogTitle } from "@/shared/ui/Dialog";
import { BroadcastRelationsPicker } from "./BroadcastRelationsPicker";

/** Sends a message that is there already into channels of the open chat. */
export function PublishToChannelsDialog() {
  // The same consume serves as the close handler and as the cleanup of the effect, so a request is
  // dropped on closing as well as on unmounting. The message id is also the key below: another
  // message mounts a new dialog with no recipients carried over.
  const { pending: messageId, consume } = usePublishRequests();
  // The next chat must not ask about a message of this one.
  useEffect(() => consume, [consume]);
  return messageId && <ChannelChoice key={messageId} messageId={messageId} onClose={consume} />;
}

function ChannelChoice({ messageId, onClose }: { messageId: string; onClose: () => void }) {
  const { t } = useI18n();
  const place = useThreadData((data) => data.place);
  const { mutate, isPending } = usePublishToChannels(place);
  // Starts empty for each message, so nothing is published to a channel that wasn't ticked here.
  const [recipients, setRecipients] = useState<readonly BroadcastRecipient[]>([]);
  // Maps the recipients to the field names of the request and leaves the label out. The dialog
  // closes on success alone; after a failure it stays open with the selection intact.
  const publish = () =>
    mutate(
      {
        messageId,
        publishedChannelThreads: recipients.map(({ channelId, channelThreadId }) => ({
          thread_id: channelThreadId,
          channel_id: channelId,
        })),
      },
      { onSuccess: onClose },
    );
  // Mounted means open, so closing goes through the parent. Attempts to close are ignored while
  // the request is pending. The updates below build on the current array, which matters when the
  // picker adds several channels in one click: each call sees the one before it.
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && !isPending && onClose()}>
      <DialogContent>
        <DialogTitle>{t("Рассылка в каналы")}</DialogTitle>
        <BroadcastRelationsPicker
          recipients={recipients}
          onAdd={(recipient) => setRecipients((now) => [...now, recipient])}
          onRemove={({ channelId, channelThreadId }) =>
            setRecipients((now) =>
              now.filter(
                (known) => known.channelId !== channelId || known.channelThreadId !== channelThreadId,
              ),
            )
          }
        />
        <DialogFooter>
          <Button disabled={recipients.length === 0 || isPending} onClick={publish}>
            {t("Опубликовать")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
