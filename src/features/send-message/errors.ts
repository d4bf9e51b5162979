import type { ThreadMessage } from "@/entities/messages/records";

/** The thread was moved out of its stream while a message was on its way; who wrote it gets it back. */
export class ThreadLeftStreamSendError extends Error {
  override readonly name = "ThreadLeftStreamSendError";

  constructor(
    readonly streamId: string | null,
    cause?: unknown,
  ) {
    super("THREAD_LEFT_STREAM", { cause });
  }
}

/** Not posted, so as not to overtake an earlier message that waits for the network. */
export class HeldBackError extends Error {
  override readonly name = "HeldBackError";
}

/** An edit was refused, and somebody else had changed the message by then: their version stays. */
export class ConcurrentEditYieldedError extends Error {
  override readonly name = "ConcurrentEditYieldedError";

  constructor(
    readonly messageId: string,
    readonly remoteVersion: ThreadMessage,
  ) {
    super(`Concurrent edit yielded for message ${messageId}`);
  }
}
