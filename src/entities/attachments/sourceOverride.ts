import { createContext, useContext } from "react";
import type { SignedAttachmentUrl } from "./api";

/** Where the files of a screen come from that are no files of a thread, such as those of a bridge's dialog. */
export interface AttachmentSource {
  /** Keeps their cache entries apart. */
  scope: string;
  fetchUrl?(attachmentId: string, options: { signal?: AbortSignal }): Promise<SignedAttachmentUrl>;
  fetchBlob(
    attachmentId: string,
    options: {
      signal?: AbortSignal;
      onProgress?: (receivedBytes: number, totalBytes: number | null) => void;
    },
  ): Promise<Blob>;
}

const AttachmentSourceContext = createContext<AttachmentSource | null>(null);

export const AttachmentSourceProvider = AttachmentSourceContext.Provider;

export const useAttachmentSourceOverride = () => useContext(AttachmentSourceContext);
