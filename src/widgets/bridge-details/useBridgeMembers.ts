import { useState } from "react";
import {
  addBridgeMembers,
  type BridgeMemberIds,
  getBridge,
  patchBridge,
  removeBridgeDigitalUser,
  removeBridgeUser,
} from "@/entities/bridges/api";
import { bridgeCache } from "@/entities/bridges/cache";
import { type Bridge, type BridgeMember, hasMemberOperations } from "@/entities/bridges/records";
import { applyBridgeMemberChange, type BridgeMemberChange } from "@/entities/bridges/roles";
import { bridgeMembersErrorText } from "@/entities/bridges/texts";
import { useTeamMutation } from "@/entities/teams/useTeamMutation";
import type { Choice } from "@/features/choose-people/choices";
import { ToldError } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { bridgeSaveErrorText } from "./saveErrorText";

type MemberKind = "user" | "bot";

export type MembersChange =
  | { do: "add"; members: readonly Choice[] }
  | { do: "promote" | "demote" | "remove"; kind: MemberKind; id: string };

/** Changes who is in a bridge, one change at a time. */
export function useBridgeMembers(bridge: Bridge) {
  const { id } = bridge;
  const [error, setError] = useState<string | null>(null);
  const { mutate, isPending } = useTeamMutation({
    expect: () => setError(null),
    run: ({ teamId }, change: MembersChange) =>
      hasMemberOperations(bridge) ? changeMembers(teamId, id, change) : rewriteMembers(teamId, id, change),
    apply({ client }, changed) {
      if (changed) bridgeCache.setBridge(client, changed);
    },
    // Others may have changed it meanwhile.
    recover: ({ client }) => void bridgeCache.refetchBridgeNow(client, id),
    onError: (failure) =>
      setError(
        failure instanceof UnknownMembersError
          ? failure.message
          : (bridgeMembersErrorText(failure) ?? bridgeSaveErrorText(failure, "Не удалось изменить состав")),
      ),
  });
  return { change: (change: MembersChange) => !isPending && mutate(change), isPending, error };
}

function changeMembers(teamId: string, bridgeId: string, change: MembersChange): Promise<Bridge | null> {
  if (change.do === "add") {
    const idsOf = (wanted: MemberKind) =>
      change.members.filter(({ kind }) => kind === wanted).map(({ id }) => ({ id }));
    return addBridgeMembers(teamId, bridgeId, { users: idsOf("user"), digitalUsers: idsOf("bot") });
  }
  const { kind, id } = change;
  if (change.do === "remove") {
    return (kind === "bot" ? removeBridgeDigitalUser : removeBridgeUser)(teamId, bridgeId, id);
  }
  const members = [{ id, role: change.do === "promote" ? "ADMIN" : "USER" } as const];
  return addBridgeMembers(teamId, bridgeId, kind === "bot" ? { digitalUsers: members } : { users: members });
}

class UnknownMembersError extends ToldError {}

/** Older services take only whole lists, so these must be the newest. */
async function rewriteMembers(teamId: string, bridgeId: string, change: MembersChange): Promise<Bridge> {
  const { users } = await getBridge(teamId, bridgeId);
  if (!users) throw new UnknownMembersError(translate("Состав недоступен — изменение отменено"));
  return patchBridge(teamId, bridgeId, { members: changedLists(users, change) });
}

const OLD_CHANGES = { promote: "grantAdmin", demote: "revokeAdmin", remove: "remove" } as const;

export function changedLists(users: readonly BridgeMember[], change: MembersChange): BridgeMemberIds {
  const changes: BridgeMemberChange[] =
    change.do === "add"
      ? change.members.map(({ id }) => ({ kind: "add", userId: id }))
      : [{ kind: OLD_CHANGES[change.do], userId: change.id }];
  let now = users;
  let lists: BridgeMemberIds = { adminIds: [], userIds: [] };
  for (const one of changes) {
    lists = applyBridgeMemberChange(now, one);
    now = [
      ...users.filter(({ role }) => role === "OWNER"),
      ...lists.adminIds.map((id) => ({ id, role: "ADMIN" as const })),
      ...lists.userIds.map((id) => ({ id, role: "USER" as const })),
    ];
  }
  return lists;
}
