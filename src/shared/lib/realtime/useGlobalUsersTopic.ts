import { offers } from "@/shared/config/contours";
import { acquireGlobalUsersSocket, releaseGlobalUsersSocket } from "./personalSocket";
import type { PushEvent, TopicEvent } from "./topicEvents";
import { type TopicConnection, useSocketTopic } from "./useSocketTopic";

interface GlobalUsersTopicOptions {
  topic?: string | null;
  enabled?: boolean;
  accessToken?: string | null;
  onMessage?(event: TopicEvent): void;
}

/** Hears a topic of the personal messages; idle where these are chats of the workspace. */
export function useGlobalUsersTopic({
  topic,
  enabled = true,
  accessToken,
  onMessage,
}: GlobalUsersTopicOptions): Omit<TopicConnection, "deliveryGapCount"> & { pushEvent: PushEvent } {
  return useSocketTopic({
    inputs: [topic],
    token: accessToken,
    isActive: Boolean(enabled && accessToken && topic && offers("personalSpace")),
    topic,
    acquire: () => acquireGlobalUsersSocket(accessToken ?? ""),
    release: releaseGlobalUsersSocket,
    onMessage,
  });
}
