import { registerResetStep } from "@/shared/lib/session/resetSteps";
import type { OverviewStream } from "./records";
import { findRow } from "./rows";

/** The names of streams that the overviews had since the start, and have no more. */
const names = new Map<string, string>();
registerResetStep(() => names.clear());

const keyOf = (teamId: string, streamId: string) => `${teamId} ${streamId}`;

export function noteFormerStreams(
  teamId: string,
  streams: readonly OverviewStream[],
  before: readonly OverviewStream[] = [],
): void {
  if (streams === before) return;
  for (const { id, title } of before) if (!findRow(streams, id)) names.set(keyOf(teamId, id), title);
}

export const formerStreamName = (teamId: string, streamId: string): string | undefined =>
  names.get(keyOf(teamId, streamId));
