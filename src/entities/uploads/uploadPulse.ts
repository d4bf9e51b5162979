import type { UploadPhase } from "@/entities/messages/threadAdapter";
import { isAbortError, throwIfAborted } from "@/shared/lib/async/abort";
import { ApiError } from "@/shared/lib/http/ApiError";
import { isTransientError } from "@/shared/lib/session/errors";
import type { LargeUploadDeps } from "./deps";
import { LargeUploadStalledError } from "./errors";
import { UploadStalledError } from "./putPart";

export interface LargeUploadProgress {
  uploaded: number;
  total: number;
  phase: UploadPhase;
}

const GIVE_UP_MS = 120_000;
const SHOW_RETRY_MS = 3000;

/** Carries the calls of one file through failures and times without a network, and tells how the file stands. */
export class UploadPulse {
  #phase: UploadPhase = "uploading";
  #uploaded = 0;
  #movedAt: number;

  constructor(
    private readonly total: number,
    private readonly deps: LargeUploadDeps,
    private readonly onProgress?: (progress: LargeUploadProgress) => void,
  ) {
    this.#movedAt = deps.now();
  }

  /** Bytes that have to be sent once more stay counted: a bar that runs backwards looks like a loss. */
  report(phase: UploadPhase, uploaded = 0): void {
    this.#phase = phase;
    this.#uploaded = Math.min(this.total, Math.max(this.#uploaded, uploaded));
    this.onProgress?.({ uploaded: this.#uploaded, total: this.total, phase });
  }

  noteMovement(): void {
    this.#movedAt = this.deps.now();
  }

  /** True when there was no network for a while. */
  async waitUntilOnline(signal?: AbortSignal): Promise<boolean> {
    throwIfAborted(signal);
    if (this.deps.isOnline()) return false;
    this.report("offline");
    await this.deps.waitForOnline(signal);
    this.noteMovement();
    this.report("uploading");
    return true;
  }

  /** Repeats a call to the service until it answers, refuses for good, or nothing has moved for too long. */
  async call<T>(request: () => Promise<T>, signal?: AbortSignal): Promise<T> {
    const startedAt = this.deps.now();
    for (let failures = 1; ; failures++) {
      await this.waitUntilOnline(signal);
      try {
        const result = await request();
        if (this.#phase === "retrying") this.report("uploading");
        return result;
      } catch (error) {
        if (signal?.aborted || !isWorthRepeating(error)) throw error;
        await this.pause(failures, signal, startedAt);
      }
    }
  }

  /** Between two tries. `startedAt`: nothing could move before that. */
  async pause(failures: number, signal?: AbortSignal, startedAt = 0): Promise<void> {
    const quietFor = this.deps.now() - Math.max(this.#movedAt, startedAt);
    if (quietFor > GIVE_UP_MS) {
      if (failures > 1) throw new LargeUploadStalledError();
      // Longer than any try may take: the computer slept, or the file waited its turn.
      this.noteMovement();
    }
    if (quietFor >= SHOW_RETRY_MS) this.report("retrying");
    await this.deps.sleep(this.deps.retryDelay(failures), signal);
  }
}

export function isWorthRepeating(error: unknown): boolean {
  if (isAbortError(error)) return false;
  if (isConnectionFailure(error) || isTransientError(error)) return true;
  if (!(error instanceof ApiError)) return false;
  return error.status === 408 || (error.status === 429 && error.errorCode !== "TOO_MANY_UPLOADS");
}

/** There was no answer, so nobody knows what has arrived. */
export function isConnectionFailure(error: unknown): boolean {
  return error instanceof UploadStalledError || error instanceof TypeError;
}
