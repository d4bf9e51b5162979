import type { AttachmentUnavailableReason, AttachmentUploadStatus } from "./records";

export interface AttachmentSourceOptions {
  enabled?: boolean;
  /** "high" overtakes everything that waits with "normal". */
  fetchPriority?: "normal" | "high";
  streamId?: string | number | null;
  /** The caller needs the bytes themselves, an address won't do. */
  needsBytes?: boolean;
  expiresAt?: number | null;
  uploadStatus?: AttachmentUploadStatus | null;
}

export interface AttachmentSourceState {
  /** An address that an element can show. */
  src: string | null;
  isLoading: boolean;
  error: unknown;
  /** It won't come back. */
  isGone: boolean;
  unavailable: AttachmentUnavailableReason | null;
  /** The service still prepares the file. */
  isPreparing: boolean;
  refetch(): void;
  /** For the element that can't load `src`; true when a new attempt began. */
  onMediaError(): boolean;
}

export function useAttachmentSource(
  _teamId: string | null | undefined,
  _threadId: string | number | null | undefined,
  _attachmentId: string | null | undefined,
  _options: AttachmentSourceOptions = {},
): AttachmentSourceState {
  return {
    ...{ src: null, isLoading: true, error: null, isGone: false, unavailable: null, isPreparing: false },
    refetch: () => {},
    onMediaError: () => false,
  };
}
