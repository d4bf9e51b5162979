import { Ellipsis, Maximize, MessageSquare, MicOff, PinOff, UserMinus } from "lucide-react";
import { userIdFromParticipantId } from "@/shared/lib/call-media/identities";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import type { MemberId } from "@/shared/lib/wire/ids";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "@/shared/ui/DropdownMenu";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { canFillScreen, toggleFullscreen, useIsFullscreen } from "./fullscreen";

/** What can be done with the people of a call. Stays the same object, or every picture would be drawn anew. */
export interface StageActions {
  /** Makes somebody's picture large; null: nobody's. */
  pin(participantId: string | null): void;
  /** Missing for who may not. */
  mute?(participantId: string): void;
  remove?(participantId: string): void;
  write?(userId: MemberId, name: string): void;
}

interface PersonActionsProps {
  id: string;
  name: string;
  isSelf: boolean;
  isGuest: boolean;
  isMuted: boolean;
  isPinned?: boolean;
  actions: StageActions;
}

const ROUND = "size-8 rounded-full bg-chat-chip hover:bg-card max-md:size-[32px]";

/** The buttons in the corner of a picture, for who points at it. */
export function PersonActions(person: PersonActionsProps) {
  const { id, name, isSelf, isGuest, isMuted, isPinned, actions } = person;
  const { t } = useI18n();
  const userId = isSelf ? null : userIdFromParticipantId(id);
  const { pin, mute, remove } = actions;
  const write = isGuest ? undefined : actions.write;
  return (
    <span className="absolute top-2 right-2 flex gap-1 opacity-0 transition-opacity duration-hover focus-within:opacity-100 group-hover/tile:opacity-100 has-data-popup-open:opacity-100 any-pointer-coarse:opacity-100">
      {isPinned && (
        <TooltipIconButton tooltip={t("call.tile.unpin")} className={ROUND} onClick={() => pin(null)}>
          <PinOff />
        </TooltipIconButton>
      )}
      <FullscreenButton />
      {userId && (mute || write) && (
        <DropdownMenu>
          <DropdownMenuTrigger
            render={
              <TooltipIconButton tooltip={t("call.participant.actionsAria", { name })} className={ROUND}>
                <Ellipsis />
              </TooltipIconButton>
            }
          />
          <DropdownMenuContent align="end" className="w-60">
            {write && (
              <DropdownMenuItem onClick={() => write(userId, name)}>
                <MessageSquare />
                {t("call.participant.message")}
              </DropdownMenuItem>
            )}
            {/* Nobody opens the microphone of another. */}
            {mute && !isMuted && (
              <DropdownMenuItem onClick={() => mute(id)}>
                <MicOff />
                {t("call.moderation.mute")}
              </DropdownMenuItem>
            )}
            {remove && (
              <>
                <DropdownMenuSeparator />
                <DropdownMenuItem variant="destructive" onClick={() => remove(id)}>
                  <UserMinus />
                  {t("call.moderation.kick")}
                </DropdownMenuItem>
              </>
            )}
          </DropdownMenuContent>
        </DropdownMenu>
      )}
    </span>
  );
}

/** For the picture that it stands in. */
export function FullscreenButton() {
  const { t } = useI18n();
  const isFull = useIsFullscreen();
  return (
    canFillScreen() && (
      <TooltipIconButton
        tooltip={t(isFull ? "call.tile.exitFullscreen" : "call.tile.fullscreen")}
        className={`${ROUND} pointer-coarse:hidden`}
        onClick={({ currentTarget }) => void toggleFullscreen(currentTarget.closest(".group\\/tile"))}
      >
        <Maximize />
      </TooltipIconButton>
    )
  );
}
