/*
 * Puts the channel controls of a chat together: a bar with the recipients of the next message, and
 * the dialog that publishes an existing one. The bar reads its recipients from useOwnBroadcast and
 * passes the same add and remove functions to the picker, so chips and checkboxes show one state.
 * The picker opens in a bottom sheet on mobile layouts and in a popover elsewhere. The dialog is
 * mounted beside the bar, not within it, so it doesn't depend on broadcasting being switched on.
 */
import { Plus, X } from "lucide-react";
import { useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { Button } from "@/shared/ui/Button";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import { Sheet, SheetContent, SheetTitle } from "@/shared/ui/Sheet";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { BroadcastRelationsPicker } from "./BroadcastRelationsPicker";
import { PublishToChannelsDialog } from "./PublishToChannelsDialog";
import { useOwnBroadcast } from "./useOwnBroadcast";

/** What a chat writes to channels: the next messages, and old ones. */
export default function BroadcastRecipientsBar() {
  return (
    <>
      <RecipientsBar />
      <PublishToChannelsDialog />
    </>
  );
}

/** The channels that get the next message, above the text. */
function RecipientsBar() {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const broadcast = useOwnBroadcast();
  const { broadcastRecipients: recipients, removeBroadcastRecipient } = broadcast;
  // One flag for both the sheet and the popover, since just one of them is rendered at a time.
  const [isOpen, setOpen] = useState(false);
  // Stands after the hooks, which React needs to be called in the same order on each render.
  if (!broadcast.isBroadcastEnabled) return null;

  const isEmpty = recipients.length === 0;
  // On mobile the button opens the sheet itself. On desktop it is handed to PopoverTrigger, which
  // does the opening, so a handler of its own would be a second one for the same click.
  const addButton = (
    <Button
      variant="secondary"
      size="sm"
      aria-label={isEmpty ? t("Добавить связь") : t("Добавить адресата")}
      className="rounded-full max-md:h-touch"
      onClick={isMobile ? () => setOpen(true) : undefined}
    >
      <Plus aria-hidden />
      {isEmpty ? t("Добавить связь") : t("Ещё")}
    </Button>
  );
  // Built once and placed in whichever container the layout calls for. Changes take effect at once
  // through the callbacks; there is nothing to confirm on closing.
  const picker = (
    <BroadcastRelationsPicker
      recipients={recipients}
      onAdd={broadcast.addBroadcastRecipient}
      onRemove={({ channelId, channelThreadId }) => removeBroadcastRecipient(channelId, channelThreadId)}
    />
  );
  // A recipient is identified by channel and thread together, as two chats of one channel can both
  // be chosen. The key joins both ids, and removing passes both. The label is isolated in bdi so
  // that its writing direction doesn't affect the text around it.
  return (
    <div className="flex items-center gap-1.5 overflow-x-auto px-3 py-1.5 md:px-6">
      {!isEmpty && <span className="shrink-0 text-muted-foreground text-xs">{t("Кому:")}</span>}
      {recipients.map(({ channelId, channelThreadId, label }) => (
        <span
          key={`${channelId}:${channelThreadId}`}
          className="flex h-7 max-w-50 shrink-0 items-center gap-1 rounded-full bg-primary-soft ps-2.5 pe-0.5 text-primary text-xs max-md:h-touch"
        >
          <bdi className="truncate">{label}</bdi>
          <TooltipIconButton
            size="icon-xs"
            tooltip={t("Убрать {{name}}", { name: label })}
            className="rounded-full text-primary max-md:size-touch"
            onClick={() => removeBroadcastRecipient(channelId, channelThreadId)}
          >
            <X aria-hidden />
          </TooltipIconButton>
        </span>
      ))}
      {isMobile ? (
        <>
          {addButton}
          <Sheet open={isOpen} onOpenChange={setOpen}>
            <SheetContent side="bottom" showCloseButton={false} className="gap-0 rounded-t-2xl">
              <SheetTitle className="px-4 pt-4">{t("Рассылка в каналы")}</SheetTitle>
              {picker}
            </SheetContent>
          </Sheet>
        </>
      ) : (
        <Popover open={isOpen} onOpenChange={setOpen}>
          <PopoverTrigger render={addButton} />
          <PopoverContent
            side="top"
            align="end"
            sideOffset={8}
            aria-label={t("Рассылка в каналы")}
            className="w-75 gap-0 p-0"
          >
            {picker}
          </PopoverContent>
        </Popover>
      )}
    </div>
  );
}
