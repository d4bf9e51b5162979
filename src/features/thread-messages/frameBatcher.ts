import { tellNow } from "@/shared/lib/query/tellWithPicture";
import { asList, asRecord } from "@/shared/lib/wire/fields";
import { type Batcher, createBatcher } from "./createBatcher";

/** An event about the messages of a thread. */
export interface RealtimeFrame {
  event: string;
  payload: unknown;
  /** From the socket, or from another tab. */
  source: "direct" | "broadcast";
}

/** Lets many new messages reach the screen in one picture. */
export function createFrameBatcher({
  shouldBatch,
  process,
}: {
  shouldBatch: (frame: RealtimeFrame) => boolean;
  process: (frame: RealtimeFrame) => void;
}): Batcher<RealtimeFrame> {
  const waitingIds = new Set<string>();
  const { enqueue, flush } = createBatcher<RealtimeFrame>((frames) => {
    waitingIds.clear();
    frames.forEach(process);
    // What the frames changed belongs to this picture, not to the next one.
    tellNow();
  });

  return {
    flush,
    enqueue(frame) {
      const ids = waitingIds.size > 0 || shouldBatch(frame) ? messageIdsOf(frame.payload) : [];
      // What happens to a message that still waits would be lost on it, and its removal undone.
      if (!shouldBatch(frame) && !ids.some((id) => waitingIds.has(id))) {
        process(frame);
        return;
      }
      for (const id of ids) waitingIds.add(id);
      enqueue(frame);
    },
  };
}

/** Wherever events name the messages that they are about. */
function messageIdsOf(payload: unknown): string[] {
  const wire = asRecord(payload);
  const ids = [
    asRecord(wire?.message)?.id,
    asRecord(wire?.last_message)?.id,
    wire?.message_id,
    wire?.id,
    ...asList(wire?.message_ids),
  ];
  return ids.filter((id) => typeof id === "string");
}
