import type { QueryClient, QueryKey } from "@tanstack/react-query";
import { invalidateThrottled } from "@/shared/lib/query/throttledInvalidation";
import type { ConversationState } from "./conversationState";
import type { OverviewGuestThread, OverviewStream, PeerRef, TeamOverviewSnapshot } from "./records";

interface Team {
  teamId: string;
}

type Id = string | number;

export interface ConversationAddress {
  streamId: Id | null;
  threadId: Id | null;
}

export interface ChatPatch {
  chatId: Id;
  name?: string;
  avatar_url?: string | null;
  peer?: PeerRef | null;
  custom_title?: string | null;
}

const later = (): never => {
  throw new Error("Not there yet");
};

export const teamOverviewCache = {
  keys: { snapshot: ({ teamId }: Team): QueryKey => ["team-overview", teamId] },
  applySnapshot: (
    client: QueryClient,
    team: Team,
    updater: (snapshot: TeamOverviewSnapshot | undefined) => TeamOverviewSnapshot | undefined,
  ): void => {
    client.setQueryData(teamOverviewCache.keys.snapshot(team), updater);
  },
  invalidate: (client: QueryClient, team: Team, options?: { throttle?: "short" | "long" }): void =>
    invalidateThrottled(client, teamOverviewCache.keys.snapshot(team), options),
  applyStreamPatch: (
    _client: QueryClient,
    _team: Team,
    _streamId: Id,
    _patch: Partial<OverviewStream>,
    _options?: { preserveUpdatedAt?: boolean },
  ): { matched: boolean } => later(),
  removeStream: (_client: QueryClient, _team: Team, _streamId: Id): void => later(),
  decrementStreamUnread: (_client: QueryClient, _team: Team, _streamId: Id, _by: number): void => later(),
  clearStreamThreadUnread: (
    _client: QueryClient,
    _team: Team,
    _streamId: Id,
    _threadId: Id,
    _options?: { keepMentions?: boolean },
  ): void => later(),
  patchConversationState: (
    _client: QueryClient,
    _team: Team,
    _address: ConversationAddress,
    _patch: Partial<ConversationState>,
  ): boolean => later(),
  readConversationStateFromOverview: (
    _client: QueryClient,
    _team: Team,
    _address: ConversationAddress,
  ): ConversationState | undefined => later(),
  hasServerDrafts: (_client: QueryClient, _team: Team): boolean => later(),
  applyChatPatch: (_client: QueryClient, _team: Team, _patch: ChatPatch): { matched: boolean } => later(),
  applyChatNotificationsType: (_client: QueryClient, _team: Team, _chatId: Id, _type: string): void =>
    later(),
  readChatNotificationsType: (_client: QueryClient, _team: Team, _chatId: Id): string | null | undefined =>
    later(),
  readStreamNotificationsType: (_client: QueryClient, _team: Team, _streamId: Id): string | undefined =>
    later(),
  readChatName: (_client: QueryClient, _team: Team, _chatId: Id): string | undefined => later(),
  readStreamTitle: (_client: QueryClient, _team: Team, _streamId: Id): string | undefined => later(),
  upsertGuestThread: (
    _client: QueryClient,
    _team: Team,
    _thread: Partial<OverviewGuestThread> & { id: Id },
  ): boolean => later(),
  removeGuestThreads: (_client: QueryClient, _team: Team, _ids: Id[]): number => later(),
};
