import { useEffect, useEffectEvent } from "react";
import type { TopicTraits } from "./socketApi";
import { acquireTeamSocket, releaseTeamSocket } from "./teamSockets";
import type { PushEvent, TopicEvent } from "./topicEvents";
import { type TopicConnection, useSocketTopic } from "./useSocketTopic";

export interface TeamSocketTopicOptions {
  teamId: string;
  topic?: string | null;
  traits?: TopicTraits;
  enabled?: boolean;
  token?: string | null;
  /** For the few topics that live on another socket than the workspace's own. */
  socketBase?: string;
  onMessage?(event: TopicEvent): void;
}

/** Hears one topic of a workspace; the way to the socket for every screen. */
export function useTeamSocketTopic({
  teamId,
  topic,
  traits,
  enabled = true,
  token,
  socketBase,
  onMessage,
}: TeamSocketTopicOptions): TopicConnection & { pushEvent: PushEvent } {
  const options = { base: socketBase };
  return useSocketTopic({
    inputs: [teamId, topic, socketBase],
    token,
    isActive: Boolean(enabled && teamId && token),
    topic,
    traits,
    acquire: () => acquireTeamSocket(teamId, token ?? "", options),
    release: () => releaseTeamSocket(teamId, options),
    onMessage,
  });
}

interface AllEventsOptions {
  teamId: string;
  token?: string | null;
  enabled?: boolean;
  onMessage(event: TopicEvent): void;
}

/** Hears every event of every topic that somebody has joined on the workspace's socket. */
export function useTeamSocketAllEvents({ teamId, token, enabled = true, onMessage }: AllEventsOptions): void {
  const hear = useEffectEvent(onMessage);
  useEffect(() => {
    if (!enabled || !teamId || !token) return;
    const unsubscribe = acquireTeamSocket(teamId, token).subscribeToAllEvents((event) => hear(event));
    return () => {
      unsubscribe();
      releaseTeamSocket(teamId);
    };
  }, [enabled, teamId, token]);
}
