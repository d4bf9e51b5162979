import { Phone } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

const LOOKS = {
  idle: "border-border text-muted-foreground",
  "active-without-me": "border-success/50 text-success",
  "in-call": "border-transparent bg-success-soft text-success [--under:var(--success-soft)]",
};

const MAX_AVATARS = 3;

const CallParticipantsCard = lazyAfterStart(
  () => import("./CallParticipantsCard"),
  ({ badge }) => badge,
);

export interface CallPresenceBadgeProps {
  /** Whether a call runs in the conversation, and whether the viewer is in it. */
  state: keyof typeof LOOKS;
  participantCount: number;
  participants?: readonly { id: string; name: string; avatarUrl?: string | null }[];
  onClick?: () => void;
  ariaLabel?: string;
  className?: string;
}

/** Tells in a list that a call runs in a conversation, and who is there. */
export function CallPresenceBadge({
  state,
  participantCount,
  participants = [],
  onClick,
  ariaLabel,
  className,
}: CallPresenceBadgeProps) {
  const { t } = useI18n();
  const label = ariaLabel ?? t(state === "in-call" ? "call.room.inCall" : "call.room.activeAria");
  const shown = participants.slice(0, MAX_AVATARS);
  const restCount = participantCount - shown.length;
  const hasCard = participants.length > 0;

  const look = mergeClassNames(
    "inline-flex h-[22px] shrink-0 items-center gap-1 rounded-full border px-1.5 font-semibold text-tiny",
    LOOKS[state],
    onClick && "outline-none transition-colors duration-hover hover:bg-success-soft focus-visible:focus-ring",
    className,
  );
  const content = (
    <>
      <Phone aria-hidden className="size-3 fill-current" />
      {shown.map(({ id, name, avatarUrl }, index) => (
        <Avatar
          key={id}
          name={name}
          src={avatarUrl}
          size="xs"
          className={mergeClassNames(
            "size-4 text-[7px] hover:scale-100",
            shown.length > 1 && "ring-(--under,var(--card)) ring-[1.5px]",
            index > 0 && "-ms-2",
          )}
        />
      ))}
      {hasCard ? restCount > 0 && `+${restCount}` : state !== "idle" && participantCount}
    </>
  );
  const badge = onClick ? (
    <button
      type="button"
      aria-label={label}
      title={hasCard ? undefined : label}
      data-state={state}
      onClick={(event) => {
        // The row around the badge opens something else.
        event.stopPropagation();
        onClick();
      }}
      className={look}
    >
      {content}
    </button>
  ) : (
    <span role="img" aria-label={label} data-state={state} className={look}>
      {content}
    </span>
  );
  if (!hasCard) return badge;

  return (
    <CallParticipantsCard badge={badge} participants={participants} participantCount={participantCount} />
  );
}
