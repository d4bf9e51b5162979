import { createDrain } from "@/shared/lib/async/createDrain";
import { tellNow } from "@/shared/lib/query/tellWithPicture";
import { asList, asRecord } from "@/shared/lib/wire/fields";

/** An event about the messages of a thread. */
export interface RealtimeFrame {
  event: string;
  payload: unknown;
  /** From the socket, or from another tab. */
  source: "direct" | "broadcast";
}

export interface FrameBatcher {
  enqueue(frame: RealtimeFrame): void;
  flush(): void;
}

/** Lets many new messages reach the screen in one picture. */
export function createFrameBatcher({
  shouldBatch,
  process,
}: {
  shouldBatch: (frame: RealtimeFrame) => boolean;
  process: (frame: RealtimeFrame) => void;
}): FrameBatcher {
  let frames: RealtimeFrame[] = [];
  let waitingIds = new Set<string>();

  const flush = () => {
    drain.cancel();
    if (frames.length === 0) return;
    const due = frames;
    frames = [];
    waitingIds = new Set();
    due.forEach(process);
    // They belong to this picture, not to the next one.
    tellNow();
  };
  const drain = createDrain(flush);

  return {
    flush,
    enqueue(frame) {
      const ids = frames.length > 0 || shouldBatch(frame) ? messageIdsOf(frame.payload) : [];
      // What happens to a message that still waits would be lost on it, and its removal undone.
      if (!shouldBatch(frame) && !ids.some((id) => waitingIds.has(id))) {
        process(frame);
        return;
      }
      frames.push(frame);
      for (const id of ids) waitingIds.add(id);
      drain.schedule();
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
