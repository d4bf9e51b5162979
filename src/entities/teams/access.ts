import { getApiTarget } from "@/shared/config/apiBase";

/** Where one API serves everybody, streams are made by everybody too. */
export const canCreateStream = ({ isTeamAdmin }: { isTeamAdmin: boolean }): boolean =>
  getApiTarget().kind === "fixed" || isTeamAdmin;

export const canEditStreamSettings = ({
  isTeamAdmin,
  isStreamAdmin,
}: {
  isTeamAdmin: boolean;
  isStreamAdmin: boolean;
}): boolean => isTeamAdmin || isStreamAdmin;
