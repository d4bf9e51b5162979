import { MessageCirclePlus, X } from "lucide-react";
import { type ComponentProps, type KeyboardEvent, type ReactNode, useId } from "react";
import { takesText, writesText } from "@/shared/lib/hotkeys/isTypingTarget";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "../Button";
import { Dialog, DialogContent, DialogDescription, DialogTitle } from "../Dialog";
import { type ChatPickerTab, ChatPickerTabs } from "./ChatPickerTabs";

interface ChatPickerDialogBase {
  open: boolean;
  onOpenChange(open: boolean): void;
  title: string;
  subtitle: string;
  finalFocus?: ComponentProps<typeof DialogContent>["finalFocus"];
}

interface OneBody {
  panel: ReactNode;
}

interface TwoTabs {
  activeTab: ChatPickerTab;
  onTabChange(tab: ChatPickerTab): void;
  personalPanel: ReactNode;
  groupPanel: ReactNode;
  personalLabel?: string;
  groupLabel?: string;
}

/** The shell of the dialogs that pick people or chats: one list, or a direct chat beside a group. */
export function ChatPickerDialog(props: ChatPickerDialogBase & (OneBody | TwoTabs)) {
  const { open, onOpenChange, title, subtitle, finalFocus } = props;
  const { t } = useI18n();
  const id = useId();

  return (
    <Dialog
      open={open}
      onOpenChange={(isOpen) => {
        if (!isOpen) onOpenChange(false);
      }}
    >
      <DialogContent
        showCloseButton={false}
        finalFocus={finalFocus}
        onKeyDown={searchForNext}
        // A height of its own: else the search field would move with every letter that shortens the list.
        className="flex h-160 max-h-[min(640px,calc(100dvh-4rem))] max-w-[min(480px,calc(100%-2rem))] flex-col gap-0 overflow-hidden p-0 sm:max-w-[480px]"
      >
        <header className="flex shrink-0 flex-col gap-3 border-border border-b p-4">
          <div className="flex items-center gap-3">
            <span className="flex size-10 shrink-0 items-center justify-center rounded-xl bg-primary-soft text-primary">
              <MessageCirclePlus aria-hidden className="size-5" />
            </span>
            <div className="min-w-0 flex-1">
              <DialogTitle className="truncate pr-0">{title}</DialogTitle>
              <DialogDescription className="line-clamp-2 text-xs">{subtitle}</DialogDescription>
            </div>
            <Button variant="ghost" size="icon" aria-label={t("Закрыть")} onClick={() => onOpenChange(false)}>
              <X />
            </Button>
          </div>
          {"activeTab" in props && (
            <ChatPickerTabs
              activeTab={props.activeTab}
              onTabChange={props.onTabChange}
              personalLabel={props.personalLabel}
              groupLabel={props.groupLabel}
              ids={tabIds(id)}
            />
          )}
        </header>
        {"activeTab" in props ? (
          (["personal", "group"] as const).map((tab) => (
            // Both stay mounted, so that what was typed in one is still there after a look at the other.
            <div
              key={tab}
              role="tabpanel"
              id={tabIds(id)[tab].panel}
              aria-labelledby={tabIds(id)[tab].tab}
              // biome-ignore lint/a11y/noNoninteractiveTabindex: a panel of tabs takes the focus after its tab
              tabIndex={0}
              hidden={tab !== props.activeTab}
              className="flex min-h-0 flex-1 flex-col outline-none"
            >
              {tab === "personal" ? props.personalPanel : props.groupPanel}
            </div>
          ))
        ) : (
          <div className="flex min-h-0 flex-1 flex-col">{props.panel}</div>
        )}
      </DialogContent>
    </Dialog>
  );
}

/** Whoever has ticked somebody goes on with the next name, although the focus is on the tick. */
function searchForNext({ target, currentTarget, nativeEvent }: KeyboardEvent<HTMLElement>): void {
  if (takesText(target) || !writesText(nativeEvent)) return;
  const field = currentTarget.querySelector<HTMLInputElement>("input[type=search]:not([hidden] *)");
  field?.focus();
  field?.select();
}

const tabIds = (id: string) => ({
  personal: { tab: `${id}-tab-personal`, panel: `${id}-panel-personal` },
  group: { tab: `${id}-tab-group`, panel: `${id}-panel-group` },
});
