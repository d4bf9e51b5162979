interface ThreadKey {
  teamId: string;
  threadId: string;
}

const ofThread = ({ teamId, threadId }: ThreadKey, fileId: string) =>
  ["thread-attachment", teamId, threadId, fileId] as const;

/** The cached files of threads, and the signed addresses under which they can be had for a while. */
export const attachmentKeys = {
  attachment: ofThread,
  /** The picture in a link preview. */
  webPageImageUrl: (thread: ThreadKey, messageId: string) =>
    [...ofThread(thread, `web-page:${messageId}`), "url"] as const,
  callTimelineFiles: (fileKeys: readonly string[]) =>
    ["thread-attachment", "call-files", "timeline", ...fileKeys] as const,
  callTranscriptFiles: (fileKeys: readonly string[]) =>
    ["thread-attachment", "call-files", "transcript", ...fileKeys] as const,
};
