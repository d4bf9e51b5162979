import type { ThreadResource } from "@/shared/lib/addresses/threadPaths";

/** The conversation that a file is sent to. */
export interface UploadTarget {
  teamId: string;
  threadId: string | number;
  resource?: ThreadResource;
  streamId?: string | number | null;
}

export type UploadPhase = "uploading" | "retrying" | "offline" | "finalizing";
