/*
 * Draws a row with a small preview of the chat's background, and a dialog in which another can be
 * picked. Row and dialog are tied by one open flag: the row only sets it, the dialog reports every
 * change of it back.
 */
import { ChevronRight, Palette } from "lucide-react";
import { useState } from "react";
import { ChatBackgroundPicker } from "@/features/chat-background/ChatBackgroundPicker";
import { ChatBackgroundView } from "@/features/chat-background/ChatBackgroundView";
import { useChatBackground } from "@/features/chat-background/settingsStore";
import { useThreadData } from "@/features/conversation/threadData";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Dialog, DialogContent, DialogTitle } from "@/shared/ui/Dialog";
import { PanelSectionHeader } from "@/shared/ui/PanelSectionHeader";

export function DetailsAppearanceSection() {
  const { t } = useI18n();
  // Preview and picker get the same id, so the row shows the settings of the very chat that the
  // dialog changes.
  const threadId = useThreadData(({ about }) => about.id);
  const { settings } = useChatBackground(threadId);
  // Lives in this component, so a remount under another key, as the details list does for each
  // thread, starts with the dialog closed.
  const [isOpen, setOpen] = useState(false);
  // The preview is told not to play video, so a moving background stays still in the small row.
  return (
    <section aria-label={t("Внешний вид")}>
      <PanelSectionHeader icon={Palette} title={t("Внешний вид")} />
      <button
        type="button"
        onClick={() => setOpen(true)}
        className="-mx-2 flex h-10 w-[calc(100%+--spacing(4))] items-center gap-2 rounded-lg px-2 text-start font-medium text-sm outline-none transition-colors duration-hover hover:bg-accent focus-visible:focus-ring max-md:h-touch"
      >
        <span className="min-w-0 flex-1 truncate">{t("Фон чата")}</span>
        <span className="relative h-7 w-11 shrink-0 overflow-hidden rounded-[7px] ring-1 ring-border">
          <ChatBackgroundView settings={settings} playsVideo={false} />
        </span>
        <ChevronRight aria-hidden className="size-4 text-faint-foreground" />
      </button>
      <Dialog open={isOpen} onOpenChange={setOpen}>
        <DialogContent
          isPageSharp
          className="max-h-[90dvh] p-5 sm:max-w-[440px] min-[56.25rem]:max-w-[840px]"
        >
          <DialogTitle>{t("Фон чата")}</DialogTitle>
          <ChatBackgroundPicker threadId={threadId} />
        </DialogContent>
      </Dialog>
    </section>
  );
}
