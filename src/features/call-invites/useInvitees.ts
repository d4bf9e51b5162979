import { useMemo } from "react";
import { useCallInviteStatusStore } from "@/entities/call-invites/statusStore";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { listTeamDigitalUsers, selectTeamUsers } from "@/entities/team-overview/selectors";
import { useThreadDetailsQuery } from "@/entities/threads/queries";
import { type CallConversation, callPlaceOf } from "@/features/call-session/callSession";
import type { Choice } from "@/features/choose-people/choices";
import type { CallParticipant } from "@/shared/lib/call-media/callParticipant";
import { aiAgentIdFromIdentity, userIdFromParticipantId } from "@/shared/lib/call-media/identities";
import type { MemberId } from "@/shared/lib/wire/ids";

/** Who may still be called into the call: those of the conversation, its bots, and everybody else. */
export function useInvitees(
  place: CallConversation,
  participants: readonly CallParticipant[],
  viewerId: MemberId,
) {
  const { teamId, threadId } = place;
  const details = useThreadDetailsQuery(teamId, threadId, callPlaceOf(place)).data;
  const members = useTeamOverviewSelect(teamId, selectTeamUsers).data;
  const teamBots = useTeamOverviewSelect(teamId, listTeamDigitalUsers).data;
  const statuses = useCallInviteStatusStore((state) => state.statuses);
  return useMemo(() => {
    const there = participants.flatMap(
      ({ id }) => userIdFromParticipantId(id) ?? aiAgentIdFromIdentity(id) ?? [],
    );
    const gone = new Set([...there, ...Object.keys(statuses), viewerId]);
    const inThread = new Set(details?.users.map(({ id }) => id));
    const people = (members ?? [])
      .filter(({ id }) => !gone.has(id))
      .map(({ id, name, avatarUrl = null }): Choice => ({ kind: "user", id, name, avatarUrl }))
      .sort(byName);
    const bots = (details?.digitalUsers ?? [])
      .filter(({ id }) => !gone.has(id))
      .map(({ id, name }): Choice => {
        const known = teamBots?.find((bot) => bot.id === id);
        return { kind: "bot", avatarUrl: null, ...known, id, name: known?.name ?? name };
      })
      .sort(byName);
    return {
      bots,
      members: people.filter(({ id }) => inThread.has(id)),
      outsiders: people.filter(({ id }) => !inThread.has(id)),
    };
  }, [participants, viewerId, details, members, teamBots, statuses]);
}

const byName = (a: Choice, b: Choice) => a.name.localeCompare(b.name, "ru");
