import type { PayloadId } from "./payloads";

export type AuthorKind = "user" | "digital_user" | "bridge_user";

export interface MessageAuthor {
  /** Older authors have none. */
  kind: AuthorKind | null;
  /** 0 when there is no valid id. */
  id: PayloadId;
  name: string;
  avatarUrl: string | null;
  /** Of a bot. */
  digitalUserId: string | null;
  digitalUserName: string | null;
  bridgeId: string | null;
  channelId: number | null;
  contactId: number | null;
}

/** Who wrote a forwarded message first. */
export interface ForwardedFrom {
  name: string;
  avatarUrl: string | null;
  userId: string | null;
  isDigital: boolean;
}
