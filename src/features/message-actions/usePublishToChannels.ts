import type { UseMutationResult } from "@tanstack/react-query";
import type { PublishedChannelThread } from "@/entities/messages/api";

interface Publication {
  messageId: string;
  publishedChannelThreads: PublishedChannelThread[];
}

/** Sends a message of the thread on to the outside channels that the thread is related to. */
export function usePublishToChannels(_thread: {
  teamId: string;
  threadId: string | number;
  streamId?: string | number | null;
}): UseMutationResult<unknown, Error, Publication> {
  throw new Error("usePublishToChannels is being built");
}
