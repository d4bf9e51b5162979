import type { PeerRef } from "@/entities/team-overview/records";
import type { ThreadDetails } from "@/entities/threads/records";
import type { ThreadResource } from "@/shared/lib/addresses/threadPaths";

type Id = string;

/** The conversation on screen, as everything around its messages names it. */
export interface ThreadSummary {
  /** 0 while it is unknown. */
  id: Id;
  resource?: ThreadResource;
  teamId?: string;
  streamId?: Id | null;
  name: string;
  teamName?: string;
  streamTitle?: string;
  /** The thread number that people see. */
  number?: string;
  status?: { name: string; color?: string };
  deadline?: number | null;
  type?: string;
  avatarUrl?: string | null;
  /** Who calls from here call; null: there are no calls here. Missing: the thread itself. */
  callThreadId?: Id | null;

  /** Below: only what the service told. */
  peer?: PeerRef | null;
  customTitle?: string | null;
  /** What was written before is hidden from the viewer. */
  historyVisibleFrom?: number | null;
}

interface SummaryContext {
  teamId?: string;
  teamName?: string;
  streamTitle?: string;
  streamId?: Id | null;
}

export function toThreadSummary(
  details: ThreadDetails | null | undefined,
  { teamId, teamName, streamTitle, streamId }: SummaryContext = {},
): ThreadSummary | undefined {
  if (!details) return undefined;
  const { id, title, status, deadline, type, avatarUrl, stream } = details;
  return {
    id,
    ...(teamId && { teamId }),
    streamId: streamId ?? details.streamId ?? stream?.id,
    name: title,
    ...(teamName && { teamName }),
    ...(streamTitle && { streamTitle }),
    number: threadNumber(id),
    ...(status && { status: { name: status.name, color: status.color } }),
    deadline,
    type,
    avatarUrl: avatarUrl ?? null,
    ...threadIdentityExtras(details),
  };
}

export function threadIdentityExtras(
  details: ThreadDetails | null | undefined,
): Pick<ThreadSummary, "peer" | "customTitle" | "historyVisibleFrom"> {
  if (!details) return {};
  const { peer, customTitle, historyVisibleFrom } = details;
  return {
    ...(peer !== undefined && { peer }),
    ...(customTitle !== undefined && { customTitle }),
    ...(historyVisibleFrom !== undefined && { historyVisibleFrom }),
  };
}

export const threadNumber = (threadId: Id): string => String(threadId).slice(-6).toUpperCase();
