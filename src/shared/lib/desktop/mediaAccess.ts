import { getDesktopBridge } from "./bridge";
import type { DesktopApi, MediaAccessKind, MediaAccessStatus } from "./contract";

const STATUSES: MediaAccessStatus[] = ["not-determined", "granted", "denied", "restricted", "unknown"];

/** The system's own switches, which a page can't see: behind one that is off a device is silent without an error. */
const hasDesktopMediaAccess = (): boolean => Boolean(getDesktopBridge()?.mediaAccess);

/** Null in a browser. */
export async function getMediaAccessStatus(kind: MediaAccessKind): Promise<MediaAccessStatus | null> {
  if (!hasDesktopMediaAccess()) return null;
  const answer = await ask((access) => access.getStatus(kind));
  return STATUSES.find((status) => status === answer) ?? "unknown";
}

/** On macOS the system asks the user, once. */
export const requestMediaAccess = async (kind: MediaAccessKind): Promise<boolean> =>
  (await ask((access) => access.request(kind))) === true;

export const openMediaAccessSettings = async (kind: MediaAccessKind | "notifications"): Promise<boolean> =>
  (await ask((access) => access.openSettings(kind))) === true;

async function ask(question: (access: DesktopApi["mediaAccess"]) => Promise<unknown>): Promise<unknown> {
  const access = getDesktopBridge()?.mediaAccess;
  try {
    return access && (await question(access));
  } catch {
    return undefined;
  }
}
