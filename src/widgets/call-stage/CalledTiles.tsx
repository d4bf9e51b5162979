import { Bot, Phone, X } from "lucide-react";
import { useMemo } from "react";
import type { CallPlace } from "@/entities/call-invites/api";
import { cancelBotInvite, cancelUserInvite } from "@/entities/call-invites/inviting";
import { isRingingStatus, useCallInviteStatusStore } from "@/entities/call-invites/statusStore";
import { inviteCancelErrorMessage } from "@/entities/call-invites/texts";
import type { CallEntry } from "@/entities/calls/store";
import { collectDigitalUserNames } from "@/entities/team-overview/membersStore";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { findRow } from "@/entities/team-overview/rows";
import { selectTeamUsers } from "@/entities/team-overview/selectors";
import { isIdentityOfUser, isSipIdentity } from "@/shared/lib/call-media/identities";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { faceLook, firstNameOf, KindMark, NamePlate } from "./PersonTile";
import { phoneNoteOf } from "./people";

export interface CalledPerson {
  id: string;
  name: string;
  avatarUrl: string | null;
  /** How the call to this person goes. */
  note: string;
  isBot: boolean;
  /** Until the person answers or can't. */
  isRinging: boolean;
  /** Who has called the person, if the service has told it. */
  initiatorId?: string;
}

const STATUS_TEXTS: Partial<Record<string, string>> = {
  sending: "call.status.sending",
  notified: "call.status.notified",
  declined: "call.status.declined",
  cancelled: "call.status.cancelled",
  timeout: "call.status.timeout",
  expired: "call.status.timeout",
  unreachable: "call.status.unreachable",
  already_in_call: "call.status.alreadyInCall",
  no_access: "call.status.noAccess",
  not_in_thread: "call.status.notInThread",
};

/** Bots send an agent, and don't answer a telephone. */
function statusText(status = "", isBot: boolean): string {
  if (isBot && isRingingStatus(status)) return "call.agent.connecting";
  const known = STATUS_TEXTS[status] ?? "call.status.ringing";
  return isBot && known === "call.status.timeout" ? "call.agent.notJoined" : known;
}

/** Who is called, also by telephone, and hasn't come yet. */
export function useCalledPeople(
  teamId: string,
  { participants, phoneStates = NO_PHONES }: Pick<CallEntry, "participants" | "phoneStates">,
): CalledPerson[] {
  const { t } = useI18n();
  const { statuses, meta } = useCallInviteStatusStore();
  const members = useTeamOverviewSelect(teamId, selectTeamUsers).data;
  const botNames = useTeamOverviewSelect(teamId, collectDigitalUserNames).data;
  return useMemo(() => {
    const dialled = Object.keys(phoneStates).filter((id) => phoneNoteOf(phoneStates[id]));
    return [...new Set([...Object.keys(statuses), ...dialled])]
      .filter((id) => !participants.some((one) => isIdentityOfUser(one.id, id)))
      .flatMap((id) => {
        const status = statuses[id];
        const member = findRow(members, id);
        const name = member?.name ?? botNames?.get(id) ?? phoneNumberOf(id);
        if (!name) return [];
        const { isBot = botNames?.has(id) ?? false, initiatorId } = meta[id] ?? {};
        return {
          id,
          name,
          avatarUrl: member?.avatarUrl ?? null,
          isRinging: isRingingStatus(status),
          isBot,
          initiatorId,
          note: phoneNoteOf(phoneStates[id]) ?? t(statusText(status, isBot)),
        };
      });
  }, [t, statuses, meta, members, botNames, participants, phoneStates]);
}

const NO_PHONES = {};

/** Lines are called by their numbers, as in "sip_79001234567". */
function phoneNumberOf(id: string): string | null {
  const digits = isSipIdentity(id) ? id.replace(/\D/g, "") : "";
  return digits && `+${digits}`;
}

interface CalledTileProps {
  person: CalledPerson;
  place: CallPlace;
  callId?: string | null;
  canCancel: boolean;
  /** Beside a large picture. */
  isSmall?: boolean;
}

export function CalledTile({ person, place, callId, canCancel, isSmall }: CalledTileProps) {
  const { t } = useI18n();
  const { id, name, avatarUrl, note, isBot, isRinging } = person;
  const cancel = async () => {
    try {
      await (isBot ? cancelBotInvite : cancelUserInvite)(place, id, callId);
    } catch (error) {
      appToast.error(inviteCancelErrorMessage(extractErrorCode(error)));
    }
  };
  return (
    <div
      className={mergeClassNames(
        "group/tile relative flex size-full items-center justify-center overflow-hidden rounded-2xl border border-input border-dashed",
        isSmall && "rounded-xl pb-6",
      )}
    >
      {isBot || isSipIdentity(id) ? (
        <KindMark icon={isBot ? Bot : Phone} isSmall={isSmall} />
      ) : (
        <span className="flex opacity-45">
          <Avatar name={name} src={avatarUrl} {...faceLook(isSmall)} />
        </span>
      )}
      <NamePlate isSmall={isSmall} className={isSmall ? "h-auto flex-col items-start gap-0" : undefined}>
        <span className="max-w-full truncate">{isSmall ? firstNameOf(name) : name}</span>
        <span className="line-clamp-2 shrink-0 font-normal text-muted-foreground">{note}</span>
      </NamePlate>
      {isRinging && canCancel && (
        <TooltipIconButton
          tooltip={t("Отменить вызов: {{name}}", { name })}
          className={mergeClassNames(
            "absolute top-2 right-2 rounded-full bg-chat-chip opacity-0 max-md:size-[32px] transition-opacity duration-hover hover:bg-card focus-visible:opacity-100 group-hover/tile:opacity-100 any-pointer-coarse:opacity-100",
            isSmall && "top-1 right-1",
          )}
          onClick={() => void cancel()}
        >
          <X />
        </TooltipIconButton>
      )}
    </div>
  );
}
