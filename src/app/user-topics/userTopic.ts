import type { QueryClient } from "@tanstack/react-query";
import { type Breadcrumb, telemetry } from "@/shared/lib/diagnostics/telemetry";
import { isObject } from "@/shared/lib/wire/fields";
import type { AnyPersonId } from "@/shared/lib/wire/ids";
import type { HeldStreamCounts } from "./HeldStreamCounts";

/** Where an event came from, and whose caches it changes. */
export interface UserTopic {
  client: QueryClient;
  teamId: string;
  /** `chats:user` tells of chats, `team:user` of everything else. */
  scope: "chats" | "streams";
  /** The viewer's id everywhere and the one in this workspace. */
  viewerIds: readonly (AnyPersonId | null)[];
  heldCounts: HeldStreamCounts;
  /** The event is old: it was missed while the line was down. */
  replay?: true;
  /** When it came, if it is told late: what was loaded or heard since is newer. */
  heardAt?: number | undefined;
}

export type UserTopicHandler = (topic: UserTopic, payload: unknown) => void;

export const isViewer = ({ viewerIds }: UserTopic, id: AnyPersonId | null): boolean =>
  id !== null && viewerIds.includes(id);

export function report(message: string, data: object, level: Breadcrumb["level"] = "warning"): void {
  telemetry.addBreadcrumb({ category: "realtime", level, message, data });
}

export function reportUnreadable({ teamId }: UserTopic, event: string, details?: object): void {
  report(`useChatsBadgeRealtime: unparseable ${event} payload`, { teamId, ...details });
}

const reported = new Set<string>();

/** A service that sends something new sends it with every event. */
export function breadcrumbOnce(key: string, ...breadcrumb: Parameters<typeof report>): void {
  if (reported.has(key)) return;
  reported.add(key);
  report(...breadcrumb);
}

export const keysOf = (payload: unknown): string => Object.keys(isObject(payload) ? payload : {}).join(",");
