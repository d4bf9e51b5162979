import { ChevronDown, Mic, MicOff, Phone } from "lucide-react";
import { useEffect, useRef } from "react";
import type { CallConversation, CallSession } from "@/features/call-session/callSession";
import { callDomainOf } from "@/features/call-session/callSession";
import { toggleCallMicrophone } from "@/features/call-session/ownAudio";
import { isIdentityOfUser } from "@/shared/lib/call-media/identities";
import { type CallPicture, useCallPictures } from "@/shared/lib/call-media/useCallPictures";
import type { MainOpenRequest } from "@/shared/lib/callWindow/messages";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

export interface CallStageProps {
  session: CallSession;
  viewerId: string;
  isGuest?: boolean;
  place: CallConversation;
  onLeave(): void;
  /** On phones: the call goes on behind the app. */
  onCollapse?(): void;
  /** Opens a page, or the chat with a person, outside of the call. */
  onOpen?(request: MainOpenRequest): void;
}

/** Everybody in the call, and what the user can do there. */
export function CallStage({ session, viewerId, place, onLeave, onCollapse }: CallStageProps) {
  const { t } = useI18n();
  const pictures = useCallPictures(callDomainOf(place.threadId));
  const { participants = [], isReconnecting } = session.callSession ?? {};
  const isMuted = participants.find(({ id }) => isIdentityOfUser(id, viewerId))?.isMuted ?? false;
  return (
    <main className="flex h-dvh flex-col bg-background">
      <header className="flex h-13 shrink-0 items-center px-1">
        {onCollapse && (
          <TooltipIconButton tooltip={t("call.collapse")} className="size-touch" onClick={onCollapse}>
            <ChevronDown />
          </TooltipIconButton>
        )}
        <h1 className="min-w-0 flex-1 truncate text-center font-semibold">{place.title}</h1>
      </header>
      <ul className="grid min-h-0 flex-1 auto-rows-fr grid-cols-2 gap-2 px-2">
        {participants.map(({ id, name, avatarUrl }) => (
          <li
            key={id}
            className="relative flex items-center justify-center overflow-hidden rounded-2xl bg-card shadow-card"
          >
            <Avatar name={name} src={avatarUrl} />
            <Camera track={pictures.find(({ participantId }) => participantId === id)?.camera ?? null} />
            <span className="absolute bottom-2 left-2 text-ui">{name}</span>
          </li>
        ))}
      </ul>
      <p role="status" className="h-6 text-center text-muted-foreground text-ui">
        {!session.isCallConnected && t("call.state.connecting")}
        {isReconnecting && t("call.reconnecting")}
      </p>
      <footer className="flex shrink-0 justify-center gap-4 pb-7">
        <TooltipIconButton
          tooltip={t(isMuted ? "call.mic.enable" : "call.mic.disable")}
          className="size-14 rounded-full bg-card"
          onClick={() => void toggleCallMicrophone()}
        >
          {isMuted ? <MicOff /> : <Mic />}
        </TooltipIconButton>
        <TooltipIconButton
          tooltip={t("call.leave")}
          variant="destructive"
          className="h-14 w-19 rounded-full"
          onClick={onLeave}
        >
          <Phone className="rotate-[135deg]" />
        </TooltipIconButton>
      </footer>
    </main>
  );
}

function Camera({ track }: { track: CallPicture["camera"] }) {
  const video = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    const element = video.current;
    if (!track || !element) return;
    track.attach(element);
    return () => void track.detach(element);
  }, [track]);
  // biome-ignore lint/a11y/useMediaCaption: a living person has none
  return track && <video ref={video} className="absolute inset-0 size-full object-cover" />;
}
