import type { RunningService } from "../../../service/start.ts";
import type { Person } from "./person";

/** A conversation, as the service's routes and topics name it. */
export interface Place {
  id: string;
  messagesPath: string;
  messagesTopic: string;
}

/** Where a storm happens, and to whom. */
export interface Stage {
  control: RunningService["control"];
  people: readonly Person[];
  /** The chat that they have open. */
  chat: Place;
  /** Conversations of which they see only the unread counts. */
  elsewhere: readonly Place[];
  /** The names of all who write, by their ids. */
  writers: ReadonlyMap<string, string>;
  /** Signs of the messages that the two have typed themselves and nobody has deleted: none may be lost or doubled. */
  typed: Set<string>;
}
