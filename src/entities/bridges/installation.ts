import type { Installation } from "@/entities/apps/records";

/** The installed app that owns a bridge. `appId`: what the bridge itself says of it. */
export function bridgeInstallation(
  installations: readonly Installation[] | undefined,
  bridgeId: string,
  appId?: string | null,
): Installation | null {
  const named = appId ? installations?.find(({ id }) => id === appId) : undefined;
  return named ?? installations?.find(({ bridges }) => bridges?.some(({ id }) => id === bridgeId)) ?? null;
}
