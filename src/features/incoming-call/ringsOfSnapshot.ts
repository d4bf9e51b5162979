import { listCallInvites } from "@/entities/call-invites/api";
import { parseCallSnapshot } from "@/entities/calls/snapshots";
import { isIdentityOfUser } from "@/shared/lib/call-media/identities";
import type { CallInvite } from "@/shared/lib/callWindow/callInvite";
import type { MemberId } from "@/shared/lib/wire/ids";

/** Calls ring at their beginning, as a rule: older ones aren't worth a request at each start. */
const MOST_ASKED = 5;

/** Who calls the viewer since before this page listened: the service tells it only for a single call. */
export async function ringsOfSnapshot(
  teamId: string,
  payload: unknown,
  viewerId: MemberId | null,
): Promise<CallInvite[]> {
  const snapshot = parseCallSnapshot(payload, { teamId, domain: "team" });
  if (snapshot?.scope !== "user" || viewerId === null) return [];
  const newest = snapshot.states
    .filter(({ participants }) => !participants.some(({ id }) => isIdentityOfUser(id, viewerId)))
    .sort((a, b) => (b.startedAt ?? 0) - (a.startedAt ?? 0))
    .slice(0, MOST_ASKED);
  const rings = newest.map(async ({ threadId, callId, streamId = null, participants }) => {
    const invites = await listCallInvites({ teamId, threadId, streamId }).catch(() => []);
    const own = invites.find(({ userId }) => userId === viewerId);
    if (!own || !callId) return [];
    const caller = participants.find(({ id }) => isIdentityOfUser(id, own.initiatorId)) ?? participants[0];
    return {
      callId,
      teamId,
      threadId,
      streamId,
      inviteId: own.inviteId,
      expiresAtMs: own.expiresAtMs,
      contour: streamId ? ("stream" as const) : ("chat" as const),
      title: "",
      initiatorName: caller?.name ?? "",
      initiatorAvatarUrl: caller?.avatarUrl ?? null,
      initiatorIsBot: false,
    };
  });
  return (await Promise.all(rings)).flat();
}
