import { useEffect } from "react";
import { create } from "zustand";
import { getChannelsSocketBase, getClientSocketBase } from "@/shared/config/apiBase";
import { channelMessagesTopic } from "@/shared/lib/addresses/topics";
import { acquireTeamSocket, releaseTeamSocket } from "@/shared/lib/realtime/teamSockets";
import type { PushEvent, TopicEvent } from "@/shared/lib/realtime/topicEvents";
import { type TopicConnection, useSocketTopic } from "@/shared/lib/realtime/useSocketTopic";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import { readAccessToken } from "@/shared/lib/storage/accessToken";
import { asRecord, asText } from "@/shared/lib/wire/fields";
import { acquireAccessSocket, releaseAccessSocket } from "./accessSockets";

/** Services differ in the socket that knows channels, and in the token that opens it. */
const WAYS = [
  { baseOf: getChannelsSocketBase, isForUser: false },
  { baseOf: getChannelsSocketBase, isForUser: true },
  { baseOf: getClientSocketBase, isForUser: false },
  { baseOf: getClientSocketBase, isForUser: true },
] as const;
const LAST_WAY = WAYS.length - 1;

/** No other way would help. */
const FINAL_REASONS = new Set(["UNKNOWN_TOPIC", "INVALID_ID", "ACCESS_DENIED"]);

export function nextWay(way: number, error: unknown): number {
  const wire = asRecord(error);
  const reason = asText(wire?.joinReason)?.trim().toUpperCase() ?? "";
  const isFinal = wire?.fatal === true && FINAL_REASONS.has(reason);
  return isFinal ? way : Math.min(way + 1, LAST_WAY);
}

/** How far the channel on screen has come; all who listen to it go the same way. */
const useWay = create(() => ({ channel: "", way: 0 }));

interface ChannelTopicOptions {
  teamId: string;
  /** Null while none is shown. */
  channelId: string | null;
  onMessage(event: TopicEvent): void;
}

/** Hears everything that happens in the chats of a channel. */
export function useChannelTopic({
  teamId,
  channelId,
  onMessage,
}: ChannelTopicOptions): TopicConnection & { pushEvent: PushEvent } {
  const channel = `${teamId}:${channelId}`;
  const way = useWay((now) => (now.channel === channel ? now.way : 0));
  const { baseOf, isForUser } = WAYS[way] ?? WAYS[0];
  const base = baseOf(teamId);
  const teamToken = useTeamTokenQuery(teamId || undefined).data ?? null;
  const token = isForUser ? readAccessToken() : teamToken;
  const topic = channelId && channelMessagesTopic(channelId);
  const connection = useSocketTopic({
    inputs: [teamId, topic, way],
    token,
    topic,
    onMessage,
    isActive: Boolean(teamId && topic && token),
    acquire: () =>
      isForUser
        ? acquireAccessSocket(teamId, base, token ?? "")
        : acquireTeamSocket(teamId, token ?? "", { base }),
    release: () => (isForUser ? releaseAccessSocket(base) : releaseTeamSocket(teamId, { base })),
  });

  const trouble = connection.error ?? (isForUser && !token ? "no token" : null);
  useEffect(() => {
    if (trouble === null) return;
    useWay.setState((now) => {
      const isNews = (now.channel === channel ? now.way : 0) === way;
      return isNews ? { channel, way: nextWay(way, trouble) } : now;
    });
  }, [channel, way, trouble]);
  return connection;
}
