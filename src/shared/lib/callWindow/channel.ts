import { type CallWindowMessage, parseCallWindowMessage } from "./messages";

const CHANNEL = "qlo-call-window-v1";

interface CallWindowChannel {
  post(message: CallWindowMessage): void;
  close(): void;
}

/** A channel doesn't hear itself, so whoever listens or speaks opens one of his own. Null where there are none. */
export function openCallWindowChannel(
  listener?: (message: CallWindowMessage) => void,
): CallWindowChannel | null {
  if (typeof BroadcastChannel === "undefined") return null;
  const channel = new BroadcastChannel(CHANNEL);
  if (listener) {
    channel.onmessage = ({ data }: MessageEvent<unknown>) => {
      const message = parseCallWindowMessage(data);
      if (message) listener(message);
    };
  }
  return {
    post: (message) => channel.postMessage(message),
    close: () => channel.close(),
  };
}

/** Hears the messages of one type until it is stopped. */
export function onCallWindowMessage<Type extends CallWindowMessage["type"]>(
  types: readonly Type[],
  listener: (message: CallWindowMessage & { type: Type }) => void,
): () => void {
  const isMeant = (message: CallWindowMessage): message is CallWindowMessage & { type: Type } =>
    (types as readonly string[]).includes(message.type);
  const channel = openCallWindowChannel((message) => {
    if (isMeant(message)) listener(message);
  });
  return () => channel?.close();
}

export function postCallWindowMessage(message: CallWindowMessage): void {
  const channel = openCallWindowChannel();
  channel?.post(message);
  channel?.close();
}
