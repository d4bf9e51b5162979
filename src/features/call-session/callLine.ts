import type { CallParticipant } from "@/shared/lib/call-media/callParticipant";
import { readAckReason } from "@/shared/lib/realtime/pushResults";
import type { PushEvent, PushOptions, PushResult } from "@/shared/lib/realtime/topicEvents";
import { asRecord, type WireRecord } from "@/shared/lib/wire/fields";
import { toWireId } from "@/shared/lib/wire/wireId";

/** The way to tell the service something about one call. */
export interface CallLine {
  topic: string;
  /** As the service names the conversation. */
  threadId: string;
  pushEvent: PushEvent;
  /** Who was in the call when the line was opened, as far as the service has told it by now. */
  readListed?(): readonly CallParticipant[];
}

/** The service has refused something, or hasn't answered. */
export class CallSignalingError extends Error {
  override name = "CallSignalingError";

  constructor(
    event: string,
    readonly status: PushResult["status"],
    readonly reason: string | null,
  ) {
    super(`Socket push ${event} failed with status=${status}`);
  }
}

export async function tellCall(
  { topic, threadId, pushEvent }: CallLine,
  event: string,
  payload: object = {},
  options?: PushOptions,
): Promise<WireRecord> {
  const told = { thread_id: toWireId(threadId), ...payload };
  const result = await pushEvent(topic, event, told, options);
  if (result.status !== "ack_ok") {
    throw new CallSignalingError(event, result.status, readAckReason(result.payload));
  }
  return asRecord(result.payload) ?? {};
}

export const callErrorReason = (error: unknown): string | null =>
  error instanceof CallSignalingError ? (error.reason?.toUpperCase() ?? null) : null;
