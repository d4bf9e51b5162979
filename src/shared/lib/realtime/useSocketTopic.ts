import { useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import type { SocketPublicApi, TopicTraits } from "./socketApi";
import type { PushEvent, TopicEvent } from "./topicEvents";

export interface TopicConnection {
  /** What the service said when it refused the topic, or null. */
  error: unknown;
  isTopicReady: boolean;
  /** Above 1: the topic was joined again, and events may have been missed. */
  joinCount: number;
  /** Grows each time the client notices that events are missing. */
  deliveryGapCount: number;
}

const NEW_TOPIC: TopicConnection = { error: null, isTopicReady: false, joinCount: 0, deliveryGapCount: 0 };

/** Null for events that are not about the connection: these are the screen's. */
function followTopic(now: TopicConnection, { event, payload }: TopicEvent): TopicConnection | null {
  switch (event) {
    case "__channel_joined__":
      return { ...now, error: null, isTopicReady: true, joinCount: now.joinCount + 1 };
    case "__channel_error__":
      return { ...now, error: payload, isTopicReady: false };
    case "__socket_error__": {
      // Once joined, a topic comes back by itself: nobody has to hear of an error.
      const isJoined = now.joinCount > 0 && now.error === null;
      return { ...now, error: isJoined ? null : payload, isTopicReady: false };
    }
    case "__delivery_gap__":
      return { ...now, deliveryGapCount: now.deliveryGapCount + 1 };
    default:
      return null;
  }
}

interface SocketTopicOptions {
  /** All that makes this subscription another one; a new value begins from zero. */
  inputs: readonly unknown[];
  /** A renewed one goes to the connection; the subscription and its counts stay, so a break around it is noticed. */
  token: string | null | undefined;
  isActive: boolean;
  topic: string | null | undefined;
  traits?: TopicTraits;
  acquire(): SocketPublicApi;
  release(): void;
  onMessage?(event: TopicEvent): void;
}

/** Holds a shared connection and hears one topic of it. */
export function useSocketTopic({
  inputs,
  token,
  isActive,
  topic,
  traits,
  acquire,
  release,
  onMessage,
}: SocketTopicOptions): TopicConnection & { pushEvent: PushEvent } {
  const key = JSON.stringify([...inputs, Boolean(token)]);
  const [known, setKnown] = useState({ key, connection: NEW_TOPIC });
  if (known.key !== key) setKnown({ key, connection: NEW_TOPIC });
  const socket = useRef<SocketPublicApi>(null);

  const start = useEffectEvent(() => ({ api: acquire(), release, topic, traits }));
  const hear = useEffectEvent((frame: TopicEvent) => {
    if (frame.topic === topic) onMessage?.(frame);
  });

  useEffect(() => {
    if (!isActive) return;
    const follow = (frame: TopicEvent) => {
      if (!followTopic(NEW_TOPIC, frame)) {
        hear(frame);
        return;
      }
      setKnown((now) => {
        const connection = now.key === key && followTopic(now.connection, frame);
        return connection ? { key, connection } : now;
      });
    };
    const { api, release, topic, traits } = start();
    socket.current = api;
    let unsubscribe: (() => void) | undefined;
    try {
      unsubscribe = topic ? api.subscribe(topic, follow, traits) : undefined;
    } catch (error) {
      // A name that no socket knows costs this topic, not the page.
      console.error(error);
      follow({ topic: topic ?? "", event: "__channel_error__", payload: error });
    }
    // A line that is cut is no error yet, but nothing is heard on it.
    const stopWatching = api.onStateChange((state) => {
      if (state !== "connecting") return;
      setKnown((now) =>
        now.key === key && now.connection.isTopicReady
          ? { key, connection: { ...now.connection, isTopicReady: false } }
          : now,
      );
    });
    return () => {
      stopWatching();
      unsubscribe?.();
      release();
    };
  }, [key, isActive]);

  const handTokenOver = useEffectEvent(() => {
    if (!isActive) return;
    acquire();
    release();
  });
  useEffect(() => {
    if (token) handTokenOver();
  }, [token]);

  // The last socket still takes pushes after this screen has let go of it, such as the last read marks.
  const pushEvent = useCallback<PushEvent>(
    async (topic, event, payload, options) =>
      socket.current?.pushEvent(topic, event, payload, options) ?? { topic, event, status: "not_ready" },
    [],
  );
  return { ...known.connection, pushEvent };
}
