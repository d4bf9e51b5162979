import { findMember } from "@/entities/users/records";
import { translate } from "@/shared/lib/i18n/translate";
import type { MemberId, PersonId } from "@/shared/lib/wire/ids";
import type { AppPerson } from "./botRecords";
import type { AccessType, Installation, InstallationRole } from "./records";

/** In the order in which they are offered. */
export const ACCESS_TYPES: readonly AccessType[] = ["USER", "ADMIN"];

export const accessTypeLabel = (type: AccessType) =>
  translate(type === "ADMIN" ? "Управлять" : "Пользоваться");

export const isManagerRole = (role: InstallationRole) => role !== "USER";

/** An app of somebody else, who has shared it with the viewer. */
export const isSharedInstallation = ({ isOwner, installedBy }: Installation) =>
  isOwner === false && Boolean(installedBy);

export const isSharedWithoutRole = (installation: Installation) =>
  isSharedInstallation(installation) && !installation.role;

interface Member {
  id: MemberId;
  uuid?: PersonId | null;
  name?: string | null;
  avatarUrl?: string | null;
}

/** Whose app it is; null for the viewer's own. */
export function installationOwner(
  { isOwner, owner, installedBy }: Installation,
  members: readonly Member[],
): AppPerson | null {
  if (isOwner !== false) return null;
  if (owner || !installedBy) return owner ?? null;
  const member = findMember(members, installedBy);
  return { id: installedBy, name: member?.name?.trim() || null, avatarUrl: member?.avatarUrl ?? null };
}
