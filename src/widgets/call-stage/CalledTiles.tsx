import { X } from "lucide-react";
import { useMemo } from "react";
import { useStore } from "zustand";
import type { CallPlace } from "@/entities/call-invites/api";
import { cancelBotInvite, cancelUserInvite } from "@/entities/call-invites/inviting";
import { isRingingStatus, useCallInviteStatusStore } from "@/entities/call-invites/statusStore";
import { inviteCancelErrorMessage } from "@/entities/call-invites/texts";
import { teamMembersStore } from "@/entities/team-overview/membersStore";
import type { CallParticipant } from "@/shared/lib/call-media/callParticipant";
import { isIdentityOfUser } from "@/shared/lib/call-media/identities";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { NamePlate } from "./PersonTile";

export interface CalledPerson {
  id: string;
  name: string;
  avatarUrl: string | null;
  status: string;
  isBot: boolean;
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

/** Who is called, and hasn't come yet. */
export function useCalledPeople(participants: readonly CallParticipant[]): CalledPerson[] {
  const { statuses, meta } = useCallInviteStatusStore();
  const { members, digitalUserNames } = useStore(teamMembersStore);
  return useMemo(
    () =>
      Object.entries(statuses)
        .filter(([id]) => !participants.some((one) => isIdentityOfUser(one.id, id)))
        .flatMap(([id, status]) => {
          const member = members.get(id);
          const name = member?.name ?? digitalUserNames.get(id);
          const isBot = meta[id]?.isBot ?? false;
          return name ? { id, status, isBot, name, avatarUrl: member?.avatarUrl ?? null } : [];
        }),
    [statuses, meta, members, digitalUserNames, participants],
  );
}

interface CalledTileProps {
  person: CalledPerson;
  place: CallPlace;
  callId?: string | null;
}

export function CalledTile({ person, place, callId }: CalledTileProps) {
  const { t } = useI18n();
  const { id, name, avatarUrl, status, isBot } = person;
  const cancel = async () => {
    try {
      await (isBot ? cancelBotInvite : cancelUserInvite)(place, id, callId);
    } catch (error) {
      appToast.error(inviteCancelErrorMessage(extractErrorCode(error)));
    }
  };
  return (
    <div className="group/tile relative flex size-full items-center justify-center overflow-hidden rounded-2xl border border-input border-dashed">
      <Avatar name={name} src={avatarUrl} size="2xl" className="opacity-45" />
      <NamePlate>
        <span className="truncate">{name}</span>
        <span className="shrink-0 font-normal text-muted-foreground">
          {t(STATUS_TEXTS[status] ?? "call.status.ringing")}
        </span>
      </NamePlate>
      {isRingingStatus(status) && (
        <TooltipIconButton
          tooltip={t("Отменить вызов: {{name}}", { name })}
          className="absolute top-2 right-2 rounded-full bg-chat-chip opacity-0 transition-opacity duration-hover hover:bg-card focus-visible:opacity-100 group-hover/tile:opacity-100 pointer-coarse:opacity-100"
          onClick={() => void cancel()}
        >
          <X />
        </TooltipIconButton>
      )}
    </div>
  );
}
