import { Plus } from "lucide-react";
import { type ReactNode, useState } from "react";
import { inviteIntoCall, isTooManyInvitesError } from "@/entities/call-invites/inviting";
import type { CallEntry } from "@/entities/calls/store";
import { type CallConversation, callPlaceOf } from "@/features/call-session/callSession";
import { ChoiceAvatar } from "@/features/choose-people/ChoiceAvatar";
import type { Choice } from "@/features/choose-people/choices";
import { translate } from "@/shared/lib/i18n/translate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import type { MemberId } from "@/shared/lib/wire/ids";
import { CallShareButton, type CallSharing } from "./CallShareButton";
import { InvitePickerDialog } from "./InvitePickerDialog";
import { useInvitees } from "./useInvitees";

interface CallInviteRailProps {
  place: CallConversation;
  call: CallEntry;
  viewerId: MemberId;
}

/** Those who don't see the conversation can't be called there. */
const OUTSIDE = ["not_in_thread", "no_access"];

/** Calls others into the running call: a press on a name is enough. */
export function CallInviteRail({ place, call, viewerId }: CallInviteRailProps) {
  const { t } = useI18n();
  const { members, bots, outsiders } = useInvitees(place, call.participants, viewerId);
  const [isPicking, setPicking] = useState(false);
  const [sharing, setSharing] = useState<CallSharing | null>(null);
  const invite = async ({ id, kind, name }: Choice) => {
    try {
      const [outcome] = await inviteIntoCall(
        callPlaceOf(place),
        kind === "bot" ? { botIds: [id] } : { userIds: [id] },
        call.callId,
      );
      if (kind === "user" && outcome && OUTSIDE.includes(outcome.status)) setSharing({ outsider: name });
    } catch (error) {
      appToast.error(translate(isTooManyInvitesError(error) ? "call.invite.tooMany" : "call.invite.failed"));
    }
  };
  return (
    <section
      aria-label={t("call.invite.rail")}
      className="flex h-11 shrink-0 items-center gap-1.5 overflow-x-auto px-3 [scrollbar-width:none] *:shrink-0 before:ml-auto after:mr-auto"
    >
      <span className="mr-1.5 text-muted-foreground text-xs max-md:hidden">{t("call.invite.rail")}</span>
      {[...members, ...bots].map((choice) => (
        <InviteChip
          key={choice.id}
          hint={choice.kind === "bot" ? t("call.invite.botHint") : undefined}
          onClick={() => void invite(choice)}
        >
          <ChoiceAvatar choice={choice} size="xs" />
          {choice.name}
        </InviteChip>
      ))}
      {outsiders.length > 0 && (
        <InviteChip onClick={() => setPicking(true)}>
          <Plus aria-hidden className="mx-0.5 size-4 text-muted-foreground" />
          {t("call.invite.more")}
        </InviteChip>
      )}
      <CallShareButton place={place} sharing={sharing} onShare={setSharing} />
      <InvitePickerDialog
        people={outsiders}
        isOpen={isPicking}
        onClose={() => setPicking(false)}
        onPick={(choice) => void invite(choice)}
      />
    </section>
  );
}

interface InviteChipProps {
  hint?: string;
  onClick: () => void;
  children: ReactNode;
}

const InviteChip = ({ hint, onClick, children }: InviteChipProps) => (
  <button
    type="button"
    title={hint}
    onClick={onClick}
    className="flex h-8 items-center gap-1.5 rounded-full border border-border bg-card pr-3 pl-1.5 font-medium text-ui outline-none transition-colors duration-hover hover:bg-accent focus-visible:focus-ring"
  >
    {children}
  </button>
);
