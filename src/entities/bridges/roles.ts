/*
 * Decides what a viewer may do with the members of a bridge, and works out the member lists that
 * follow from a change. All of it is pure computation on roles and ids: nothing is fetched or
 * stored. The permission checks and `applyBridgeMemberChange` don't call each other, so a caller
 * must check before it applies. A viewer whose role is null or undefined is allowed nothing.
 */
import type { MemberRole } from "@/entities/team-overview/records";
import type { MemberId } from "@/shared/lib/wire/ids";
import type { BridgeMemberIds } from "./api";
import type { BridgeMember } from "./records";

type Role = MemberRole | null | undefined;

export interface BridgeMemberTarget {
  role: MemberRole;
  isSelf: boolean;
}

/** The roles that the viewer may give to somebody new. */
function assignableBridgeRoles(viewerRole: Role): MemberRole[] {
  if (viewerRole === "OWNER") return ["USER", "ADMIN"];
  return viewerRole === "ADMIN" ? ["USER"] : [];
}

export const canAddBridgeMembers = (viewerRole: Role) => assignableBridgeRoles(viewerRole).length > 0;

/** The owner can't leave. */
export const canLeaveBridge = (viewerRole: Role) => viewerRole === "ADMIN" || viewerRole === "USER";

const canChangeBridgeRole = (viewerRole: Role, { role, isSelf }: BridgeMemberTarget) =>
  viewerRole === "OWNER" && !isSelf && role !== "OWNER";

function canRemoveBridgeMember(viewerRole: Role, { role, isSelf }: BridgeMemberTarget): boolean {
  // Nobody removes himself this way; leaving is decided by `canLeaveBridge`. An admin may remove
  // users but no other admins.
  if (isSelf || role === "OWNER") return false;
  return viewerRole === "OWNER" || (viewerRole === "ADMIN" && role === "USER");
}

/** `hasMemberOps`: see `hasMemberOperations`. Without them every admin may change everybody but the owner. */
export function bridgeMemberActions(
  viewerRole: Role,
  target: BridgeMemberTarget,
  { hasMemberOps }: { hasMemberOps: boolean },
): { canPromote: boolean; canDemote: boolean; canRemove: boolean } {
  const { role } = target;
  // Take an admin looking at another admin: without member operations `canDemote` and `canRemove`
  // are true, with them all three answers are false.
  const mayManage = (viewerRole === "OWNER" || viewerRole === "ADMIN") && role !== "OWNER";
  const canChange = hasMemberOps ? canChangeBridgeRole(viewerRole, target) : mayManage;
  return {
    canPromote: canChange && role === "USER",
    canDemote: canChange && role === "ADMIN",
    canRemove: hasMemberOps ? canRemoveBridgeMember(viewerRole, target) : mayManage,
  };
}

export interface BridgeMemberChange {
  kind: "add" | "remove" | "grantAdmin" | "revokeAdmin";
  userId: MemberId;
}

/** A second owner is in no list. */
function splitBridgeRoles(members: readonly BridgeMember[]): BridgeMemberIds & { ownerId: MemberId | null } {
  // The first owner found counts, and null if there is none. His id is also kept out of both lists
  // should he appear again with another role.
  const ownerId = members.find(({ role }) => role === "OWNER")?.id ?? null;
  const idsOf = (wanted: MemberRole) =>
    members.filter(({ id, role }) => role === wanted && id !== ownerId).map(({ id }) => id);
  return { ownerId, adminIds: idsOf("ADMIN"), userIds: idsOf("USER") };
}

/** The whole lists for services that take nothing less. */
export function applyBridgeMemberChange(
  members: readonly BridgeMember[],
  { kind, userId }: BridgeMemberChange,
): BridgeMemberIds {
  const { ownerId, adminIds, userIds } = splitBridgeRoles(members);
  // A change aimed at the owner leaves the lists as they are.
  if (userId === ownerId) return { adminIds, userIds };
  const without = (ids: readonly string[]) => ids.filter((id) => id !== userId);
  switch (kind) {
    // Adding somebody already present changes nothing, so an admin isn't listed as a user too.
    case "add":
      return {
        adminIds,
        userIds: adminIds.includes(userId) || userIds.includes(userId) ? userIds : [...userIds, userId],
      };
    case "remove":
      return { adminIds: without(adminIds), userIds: without(userIds) };
    // Taken out of both lists first, so no id is doubled. Admins [a] and users [b, c] with a grant
    // for b give [a, b] and [c].
    case "grantAdmin":
      return { adminIds: [...without(adminIds), userId], userIds: without(userIds) };
    case "revokeAdmin":
      return { adminIds: without(adminIds), userIds: [...without(userIds), userId] };
  }
}
