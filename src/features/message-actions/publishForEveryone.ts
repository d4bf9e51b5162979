import { createContext } from "react";

/** Showing a message that was meant for one stream to everybody in the chat. */
export interface PublishForEveryone {
  canShare(scopeStreamId: string, isOwnMessage: boolean): boolean;
  /** Asks the viewer first. */
  request(messageId: string): void;
}

/** Null where nothing can be published. */
export const PublishForEveryoneContext = createContext<PublishForEveryone | null>(null);
