import { Captions, ChevronDown, MessageSquare, UserPlus } from "lucide-react";
import type { ReactNode } from "react";
import { CallDuration } from "@/entities/calls/CallDuration";
import type { CallEntry } from "@/entities/calls/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import type { StagePerson } from "./people";

const HEADER_BUTTON =
  "size-9 rounded-full max-md:size-touch max-md:border-0 max-md:bg-transparent max-md:shadow-none";

interface StageHeaderProps {
  title: string;
  call: CallEntry | undefined;
  people: readonly StagePerson[];
  onCollapse?: () => void;
  isInviting: boolean;
  /** Shows or hides who else may be called. */
  onInvite?: (isInviting: boolean) => void;
  onOpenChat?: () => void;
}

/** Where the call is, how long it has been going on and with how many. */
export function StageHeader({
  title,
  call,
  people,
  onCollapse,
  isInviting,
  onInvite,
  onOpenChat,
}: StageHeaderProps) {
  const { t } = useI18n();
  const meta = (
    <span className="block truncate text-muted-foreground text-xs max-md:text-tiny">
      {call?.isConnected && <CallDuration call={call} />}
      {call?.isConnected && people.length > 2 && " · "}
      {people.length > 2 && t("{{count}} участник", { count: people.length })}
    </span>
  );
  return (
    <header className="relative grid h-header shrink-0 grid-cols-[1fr_auto_1fr] items-center gap-3 px-3 max-md:gap-1 max-md:px-1">
      <div className="flex items-center gap-1">
        {onCollapse && (
          <TooltipIconButton
            tooltip={t("call.collapse")}
            className="size-touch rounded-full text-primary"
            onClick={onCollapse}
          >
            <ChevronDown className="size-6" />
          </TooltipIconButton>
        )}
        <span className="flex gap-1.5 max-md:pointer-events-none max-md:absolute max-md:inset-x-0 max-md:top-full max-md:z-floating max-md:justify-center max-md:pt-2">
          {(call?.isRecording || call?.isVideoRecording) && (
            <KeptMark>
              <span className="size-2 rounded-full bg-destructive" />
              {t("Запись")}
            </KeptMark>
          )}
          {call?.transcription && (
            <KeptMark>
              <Captions aria-hidden className="size-3.5" />
              {t("Расшифровка")}
            </KeptMark>
          )}
        </span>
      </div>
      <div className="flex min-w-0 max-w-96 items-center gap-2.5 max-md:text-center">
        <Avatar
          name={title}
          src={people.find(({ name }) => name === title)?.avatarUrl}
          size="sm"
          className="max-md:hidden"
        />
        <span className="flex min-w-0 flex-col max-md:flex-col-reverse">
          <h1 className="truncate font-semibold text-sm leading-4.5 max-md:text-message max-md:leading-5">
            {title}
          </h1>
          {meta}
        </span>
      </div>
      <div className="flex justify-end gap-1.5">
        {onInvite && (
          <TooltipIconButton
            tooltip={t("call.invite.rail")}
            variant="outline"
            aria-pressed={isInviting}
            className={mergeClassNames(HEADER_BUTTON, isInviting && "bg-primary-soft text-primary")}
            onClick={() => onInvite(!isInviting)}
          >
            <UserPlus />
          </TooltipIconButton>
        )}
        {onOpenChat && (
          <TooltipIconButton
            tooltip={t("call.openThread")}
            variant="outline"
            className={HEADER_BUTTON}
            onClick={onOpenChat}
          >
            <MessageSquare />
          </TooltipIconButton>
        )}
      </div>
    </header>
  );
}

/** What is said here is kept. */
const KeptMark = ({ children }: { children: ReactNode }) => (
  <span className="inline-flex h-7 items-center gap-1.5 rounded-full bg-destructive-soft px-2.5 font-medium text-destructive text-xs">
    {children}
  </span>
);
