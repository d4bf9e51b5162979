import { flag, number, oneOf, type Parsed, record, text } from "../wire/record";
import { getDesktopBridge } from "./bridge";
import type { DesktopApi } from "./contract";

type Updates = Partial<DesktopApi["updates"]>;

/** What pages use of the host's state: its fault texts are for the log. Older hosts have no `auto`. */
export type DesktopUpdateState = Parsed<typeof parseDesktopUpdateState>;
const parseDesktopUpdateState = record({
  status: oneOf(
    "unsupported",
    "idle",
    "checking",
    "latest",
    "available",
    "downloading",
    "ready",
    "error",
  )("status"),
  currentVersion: text("currentVersion"),
  version: text("version").optional,
  percent: number("percent").optional,
  auto: flag("auto").optional,
});

const getUpdates = (): Updates | undefined => getDesktopBridge()?.updates;

export const hasDesktopUpdates = (): boolean => Boolean(getUpdates());
export const supportsDesktopAutoUpdate = (): boolean => Boolean(getUpdates()?.setAuto);

/** Null: there is no such host, or it has failed. What was known before stays true. */
async function ask(question: (updates: Updates) => Promise<unknown> | undefined) {
  const updates = getUpdates();
  try {
    return updates ? parseDesktopUpdateState(await question(updates)) : null;
  } catch {
    return null;
  }
}

export const getDesktopUpdateState = () => ask((updates) => updates.get?.());
export const checkDesktopUpdate = () => ask((updates) => updates.check?.());
export const downloadDesktopUpdate = () => ask((updates) => updates.download?.());
export const setDesktopAutoUpdate = (enabled: boolean) => ask((updates) => updates.setAuto?.(enabled));

/** True when the application now restarts. */
export async function installDesktopUpdate(): Promise<boolean> {
  try {
    return (await getUpdates()?.install?.()) === true;
  } catch {
    return false;
  }
}

export function subscribeDesktopUpdateState(handler: (state: DesktopUpdateState) => void): () => void {
  try {
    const follow = (value: unknown) => {
      const state = parseDesktopUpdateState(value);
      if (state) handler(state);
    };
    return getUpdates()?.onState?.(follow) ?? (() => {});
  } catch {
    return () => {};
  }
}

interface UpdateAnnouncement {
  kind: "available" | "ready";
  version: string;
}

/** Null when there is nothing new to tell. */
export function pickUpdateAnnouncement(
  { status, version }: DesktopUpdateState,
  announcedKeys: ReadonlySet<string>,
): UpdateAnnouncement | null {
  if ((status !== "ready" && status !== "available") || version === undefined) return null;
  return announcedKeys.has(announcementKey({ kind: status, version })) ? null : { kind: status, version };
}

export const announcementKey = ({ kind, version }: UpdateAnnouncement): string => `${kind}:${version}`;
