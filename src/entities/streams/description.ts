import { useQueryClient } from "@tanstack/react-query";
import { streamSubtopic } from "@/shared/lib/addresses/topics";
import { useTeamSocketTopic } from "@/shared/lib/realtime/useTeamSocketTopic";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import { asRecord, asText } from "@/shared/lib/wire/fields";
import { streamCache } from "./cache";
import { selectStreamRoster, useStreamResourceQuery } from "./queries";
import type { Stream, StreamPerson } from "./records";

export interface StreamMember extends StreamPerson {
  role: "OWNER" | "ADMIN" | "USER";
}

const ROLES: StreamMember["role"][] = ["OWNER", "ADMIN", "USER"];

/** What a stream is for, and who is in it: its owner first, then the administrators. */
function selectStreamDescription(stream: Stream): { description: string; members: StreamMember[] } {
  const admins = stream.admins.map(({ userId, type = "ADMIN" as const }) => ({ id: userId, role: type }));
  const known: readonly { id: string; role?: StreamMember["role"] }[] = stream.members ?? admins;
  const roles = new Map(known.map(({ id, role }) => [id, role]));
  const members = selectStreamRoster(stream).users.map(
    ({ id, name }): StreamMember => ({ id, name, role: roles.get(id) ?? "USER" }),
  );
  return {
    description: stream.description,
    members: members.sort((a, b) => ROLES.indexOf(a.role) - ROLES.indexOf(b.role)),
  };
}

export const useStreamDescription = (teamId: string, streamId: string) =>
  useStreamResourceQuery(teamId, streamId, { select: selectStreamDescription });

/** Nothing else tells of a new description. */
export function useLiveDescription(teamId: string, streamId: string): void {
  const client = useQueryClient();
  const token = useTeamTokenQuery(teamId).data;
  useTeamSocketTopic({
    teamId,
    token,
    topic: streamSubtopic(streamId, "info"),
    onMessage({ event, payload }) {
      const description = event === "description_updated" ? asText(asRecord(payload)?.description) : null;
      if (description !== null)
        streamCache.applyStreamCardPatch(client, { teamId, streamId }, { description });
    },
  });
}
