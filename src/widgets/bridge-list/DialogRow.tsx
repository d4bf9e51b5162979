import { Ellipsis, Phone, PhoneIncoming, Pin, Sparkles } from "lucide-react";
import type { MouseEvent } from "react";
import { Link } from "react-router";
import { useBridgeCallStore } from "@/entities/bridges/callStore";
import type { CountedDialog } from "@/entities/bridges/dialogCounts";
import { isThinkingPhaseFresh, useBridgeThinkingStore } from "@/entities/bridges/thinkingStore";
import { outsideDialogKey } from "@/shared/lib/addresses/bridgeDialogs";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { bridgeDialogPath } from "@/shared/lib/routes/paths";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { ListTime } from "@/shared/ui/ListTime";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { LineText } from "@/widgets/lists/LineText";
import { ROW_OF_MENU_CLASS } from "@/widgets/lists/steadyRows";
import { UnreadBadge } from "@/widgets/lists/UnreadBadge";

interface DialogRowProps {
  bridgeId: string;
  dialog: CountedDialog;
  /** Among the viewer's chats. */
  isKept: boolean;
  isMenuOpen: boolean;
  onOpenMenu(event: MouseEvent): void;
  onImageError(): void;
}

/** One line where there is room for it, else a row like those of chats. */
export function DialogRow({
  bridgeId,
  dialog,
  isKept,
  isMenuOpen,
  onOpenMenu,
  onImageError,
}: DialogRowProps) {
  const { t } = useI18n();
  const { id, title, avatarUrl, unread, last, mail } = dialog;
  const subject = mail?.subject === title ? null : mail?.subject;
  const weight = unread > 0 ? "font-semibold" : "font-medium";
  return (
    <li
      data-dialog-id={id}
      className={mergeClassNames(
        "group/row relative grid min-h-20 shrink-0 select-none grid-cols-[auto_minmax(0,1fr)_auto] content-center items-center rounded-xl px-2 py-2.5 transition-colors duration-hover hover:bg-accent @[720px]:h-14 @[720px]:min-h-0 @[720px]:grid-cols-[auto_240px_fit-content(40%)_minmax(0,1fr)_auto_auto] @[720px]:py-0",
        isMenuOpen && ROW_OF_MENU_CLASS,
      )}
    >
      <Avatar
        name={title}
        src={avatarUrl}
        size="xl"
        onImageError={onImageError}
        className="row-span-3 me-3 self-start @[720px]:row-span-1 @[720px]:size-10 @[720px]:self-center @[720px]:text-sm"
      />
      <span className="flex min-w-0 items-center gap-1 @[720px]:pe-2">
        {isKept && (
          <Pin
            role="img"
            aria-label={t("В списке чатов")}
            className="size-3 shrink-0 fill-current text-faint-foreground"
          />
        )}
        <Link
          to={bridgeDialogPath(bridgeId, id)}
          title={title}
          className={`truncate text-message leading-5 outline-none after:absolute after:inset-0 after:rounded-xl focus-visible:after:focus-ring @[720px]:text-sm ${weight}`}
        >
          {title}
        </Link>
      </span>
      {subject && (
        <span
          className={`col-start-2 row-start-2 truncate text-ui leading-5 @[720px]:col-start-3 @[720px]:row-start-1 @[720px]:pe-2.5 @[720px]:text-sm ${unread > 0 ? "font-medium @[720px]:font-semibold" : ""}`}
        >
          {subject}
        </span>
      )}
      <span className="col-start-2 row-start-3 min-w-0 text-muted-foreground text-ui leading-5 @[720px]:col-start-4 @[720px]:row-start-1">
        <LiveState dialogKey={outsideDialogKey(bridgeId, id)} preview={last?.text ?? ""} />
      </span>
      <span className="col-start-3 row-span-2 row-start-2 self-end justify-self-end ps-2 @[720px]:col-start-5 @[720px]:row-span-1 @[720px]:row-start-1 @[720px]:self-center">
        <UnreadBadge count={unread} />
      </span>
      <span className="col-start-3 row-start-1 flex min-w-9 justify-end ps-2 text-muted-foreground text-xs @[720px]:col-start-6 @[720px]:min-w-16 @[720px]:text-tiny">
        <span className="group-has-focus-visible/row:invisible group-hover/row:invisible">
          <ListTime at={last?.at} />
        </span>
      </span>
      <button
        type="button"
        aria-label={t("Действия с диалогом")}
        aria-haspopup="menu"
        onClick={onOpenMenu}
        className="absolute top-1 right-1 flex size-8 items-center justify-center rounded-lg row-action-of-mouse text-muted-foreground outline-none hover:bg-accent-strong focus-visible:focus-ring @[720px]:top-3"
      >
        <Ellipsis aria-hidden className="size-4" />
      </button>
    </li>
  );
}

/** A call, else what the app is doing, else the last message. */
function LiveState({ dialogKey, preview }: { dialogKey: string; preview: string }) {
  const { t } = useI18n();
  const call = useBridgeCallStore(({ calls }) => calls[dialogKey]);
  const phase = useBridgeThinkingStore(({ phases }) => phases[dialogKey]);
  if (call) {
    const isRinging = call.state === "ringing";
    const Icon = isRinging ? PhoneIncoming : Phone;
    return (
      <span data-testid="bridge-topic-call-status" className="flex items-center gap-1.5 text-success">
        <Icon
          aria-hidden
          className={`size-3.5 shrink-0 ${isRinging ? "animate-pulse motion-reduce:animate-none" : ""}`}
        />
        <span className="truncate">{isRinging ? t("Входящий звонок") : t("Идёт звонок")}</span>
      </span>
    );
  }
  if (!phase || !isThinkingPhaseFresh(phase)) {
    return (
      <span className="block truncate">
        <LineText text={preview} />
      </span>
    );
  }
  return (
    <span className="flex items-center gap-1.5 text-primary">
      <Sparkles aria-hidden className="size-3.5 shrink-0 animate-pulse motion-reduce:animate-none" />
      <span className="truncate">{phase.text}</span>
    </span>
  );
}
