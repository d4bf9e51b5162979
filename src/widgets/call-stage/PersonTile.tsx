import { Bot, MicOff, MonitorUp, Phone, VolumeX } from "lucide-react";
import { memo, type ReactNode } from "react";
import { isAiAgentIdentity } from "@/shared/lib/call-media/identities";
import { isWeakQuality, useCallNetworkStore } from "@/shared/lib/call-media/networkStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { PersonActions, type StageActions } from "./PersonActions";
import type { StagePerson } from "./people";
import { VideoPicture } from "./VideoPicture";

interface PersonTileProps extends StagePerson {
  actions: StageActions;
  /** Beside a large picture. */
  isSmall?: boolean;
  /** A press makes it large. */
  canPin?: boolean;
  /** The user has made it large. */
  isPinned?: boolean;
  className?: string;
}

/** One person of the call. */
export const PersonTile = memo(function PersonTile(person: PersonTileProps) {
  const { t } = useI18n();
  const {
    id,
    name,
    avatarUrl,
    isPhone,
    isSelf,
    isGuest,
    isMuted,
    isAudioMuted,
    phoneNote,
    picture,
    actions,
    isSmall,
    canPin,
    isPinned,
    className,
  } = person;
  const camera = picture?.camera ?? null;
  const isAgent = isAiAgentIdentity(id);
  const shownName = isSelf ? t("Вы") : isSmall ? firstNameOf(name) : name;
  return (
    <div
      data-speaking={picture?.isSpeaking || undefined}
      className={mergeClassNames(
        "group/tile relative flex size-full items-center justify-center overflow-hidden rounded-2xl bg-card shadow-card",
        isSmall && "rounded-xl",
        className,
      )}
    >
      {isAgent || isPhone ? (
        <KindMark icon={isAgent ? Bot : Phone} isSmall={isSmall} />
      ) : (
        // Also behind the camera, whose first picture takes a moment.
        <Avatar name={name} src={avatarUrl} {...faceLook(isSmall)} />
      )}
      {camera && <VideoPicture track={camera} label={t("Камера: {{name}}", { name })} isMirrored={isSelf} />}
      {picture?.isSpeaking && (
        <span className="pointer-events-none absolute inset-0 rounded-[inherit] ring-3 ring-presence ring-inset" />
      )}
      {canPin && (
        <button
          type="button"
          aria-label={t("Показать крупно: {{name}}", { name })}
          className="absolute inset-0 rounded-[inherit] outline-none focus-visible:focus-ring"
          onClick={() => actions.pin(id)}
        />
      )}
      <NamePlate isSmall={isSmall} isOnPicture={camera !== null}>
        {picture?.screen && (
          <MonitorUp className="size-3.5 shrink-0 text-primary" aria-label={t("Показывает экран")} />
        )}
        {isMuted && (
          <MicOff
            className="size-3.5 shrink-0 text-muted-foreground"
            aria-label={t(isAgent ? "call.agent.micOffAria" : "Микрофон выключен")}
          />
        )}
        {isAudioMuted && (
          <VolumeX className="size-3.5 shrink-0 text-muted-foreground" aria-label={t("Звук выключен")} />
        )}
        {isSelf ? <OwnLineMark /> : picture?.hasWeakLine && <WeakLineMark />}
        <span className="truncate">{shownName}</span>
        {(isAgent || phoneNote) && (
          <span className="shrink-0 font-normal text-muted-foreground">
            {phoneNote ?? t("call.agent.badge")}
          </span>
        )}
      </NamePlate>
      {!isSmall && (
        <PersonActions
          id={id}
          name={name}
          isSelf={isSelf}
          isGuest={isGuest}
          isMuted={isMuted}
          isPinned={isPinned}
          actions={actions}
        />
      )}
    </div>
  );
});

/** On phones it doesn't grow with the text: the name needs the room. */
export const faceLook = (isSmall = false) =>
  isSmall
    ? ({ size: "lg", className: "max-md:size-[40px]" } as const)
    : ({ size: "2xl", className: "max-md:size-[72px]" } as const);

/** For small pictures. */
export const firstNameOf = (name: string): string => name.split(" ")[0] ?? name;

interface NamePlateProps {
  isSmall?: boolean;
  isOnPicture?: boolean;
  className?: string;
  children: ReactNode;
}

export const NamePlate = ({ isSmall, isOnPicture, className, children }: NamePlateProps) => (
  <span
    className={mergeClassNames(
      "pointer-events-none absolute bottom-2 left-2 flex h-6 max-w-[calc(100%-16px)] items-center gap-1 rounded-full px-2 font-medium text-xs",
      isSmall && "bottom-1.5 left-1.5 h-5 px-1.5 text-tiny",
      isOnPicture && "bg-chat-chip",
      className,
    )}
  >
    {children}
  </span>
);

export const KindMark = ({ icon: Icon, isSmall }: { icon: typeof Bot; isSmall?: boolean }) => (
  <span
    className={mergeClassNames(
      "flex items-center justify-center rounded-full bg-primary-soft text-primary",
      isSmall ? "size-10 max-md:size-[40px]" : "size-18 max-md:size-[72px]",
    )}
  >
    <Icon aria-hidden className="size-1/2" />
  </span>
);

/** Of his own line the user's window knows more. */
function OwnLineMark() {
  const isWeak = useCallNetworkStore(({ quality, stalled }) => stalled || isWeakQuality(quality));
  return isWeak && <WeakLineMark />;
}

function WeakLineMark() {
  const { t } = useI18n();
  return (
    <span role="img" aria-label={t("Слабая связь")} className="flex shrink-0 items-end gap-0.5 text-warning">
      <span className="h-[5px] w-[3px] rounded-full bg-current" />
      <span className="h-2 w-[3px] rounded-full bg-current opacity-30" />
      <span className="h-[11px] w-[3px] rounded-full bg-current opacity-30" />
    </span>
  );
}
