import { FileText, LogOut } from "lucide-react";
import { useState } from "react";
import { useStreamTitle } from "@/entities/streams/useStreamTitle";
import { PopoverRow } from "@/features/conversation-actions/PopoverRow";
import { StreamNotifications } from "@/features/conversation-actions/StreamNotifications";
import { useLeaveStream } from "@/features/stream-removal/useLeaveStream";
import { PushPermissionDot } from "@/features/web-push/PushPermissionDot";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import { StreamLabel } from "./StreamLabel";
import { useStreamView } from "./useStreamView";

const CAPSULE_CLASS =
  "flex h-11 min-w-0 items-center gap-2.5 rounded-full pr-3 pl-2 outline-none hover:bg-accent focus-visible:focus-ring-inside";

/** Grows out of the stream's name, which stays in its place: closed it is cut down to that. */
const GROWING_CLASS =
  "translate-none! scale-100! opacity-100! transition-[clip-path]! duration-panel! ease-out! [clip-path:inset(-48px_round_20px)] data-ending-style:[clip-path:var(--folded)] data-starting-style:[clip-path:var(--folded)] [--folded:inset(0_calc(100%-var(--anchor-width))_calc(100%-var(--anchor-height))_0_round_22px)]";

/** The name of a stream on wide screens, and behind it what concerns the viewer alone. */
export function StreamMenu({ teamId, streamId }: { teamId: string; streamId: string }) {
  const { t } = useI18n();
  const [isOpen, setOpen] = useState(false);
  const name = useStreamTitle(teamId, streamId) ?? "";
  const { showView } = useStreamView(teamId, streamId);
  const { isOwner, canLeave, requestLeave } = useLeaveStream(teamId, streamId, name);
  const close = () => setOpen(false);
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger
        title={t("Уведомления, описание, выход")}
        aria-label={t("Команда «{{name}}»: уведомления, описание, выход", { name })}
        className={`${CAPSULE_CLASS} relative max-w-72 data-popup-open:invisible`}
      >
        <StreamLabel teamId={teamId} streamId={streamId} />
        <PushPermissionDot className="top-2.5 right-2" />
      </PopoverTrigger>
      <PopoverContent
        align="start"
        // The name grows wider when it gets its mark, and nothing may move under the pointer then.
        disableAnchorTracking
        sideOffset={({ anchor }) => -anchor.height}
        aria-label={t("Команда «{{name}}»", { name })}
        className={`${GROWING_CLASS} w-[max(20rem,var(--anchor-width))] gap-0 rounded-[20px] border-0 p-0`}
      >
        <button
          type="button"
          aria-label={t("Свернуть меню команды")}
          onClick={close}
          className={`${CAPSULE_CLASS} shrink-0 rounded-t-[20px] rounded-b-none`}
        >
          <StreamLabel teamId={teamId} streamId={streamId} isOpen />
        </button>
        <div className="border-t p-1.5">
          <h2 className="px-2 py-1 text-muted-foreground text-xs">{t("Уведомления")}</h2>
          <StreamNotifications teamId={teamId} streamId={streamId} />
        </div>
        <div className="border-t p-1.5">
          <PopoverRow
            className="gap-2.5"
            onClick={() => {
              close();
              showView("description");
            }}
          >
            <FileText aria-hidden />
            {t("Описание и участники")}
          </PopoverRow>
          {canLeave && (
            <PopoverRow
              variant="destructive"
              className="gap-2.5"
              onClick={() => {
                close();
                requestLeave();
              }}
            >
              <LogOut aria-hidden />
              {t("Выйти из команды")}
            </PopoverRow>
          )}
          {isOwner && (
            <p className="px-2 py-1 text-muted-foreground text-xs">
              {t("Вы владелец команды и выйти не можете: передайте владение или удалите команду.")}
            </p>
          )}
        </div>
      </PopoverContent>
    </Popover>
  );
}
