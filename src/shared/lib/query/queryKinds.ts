import type { QueryKey } from "@tanstack/react-query";

const MINUTE = 60_000;
const TEN_MINUTES = 10 * MINUTE;
const HOUR = 60 * MINUTE;

export const MESSAGES_FRESH_MS = MINUTE / 2;

/** What holds for every query whose kind says nothing else. */
const ORDINARY = {
  /** How long its data counts as fresh. */
  freshMs: MINUTE,
  /** Written down for the next start. */
  isKept: false,
  /** Of messages: how many conversations are kept. */
  keptConversations: 0,
  /** A file, or where it lies. Kept only while there is an address of it, with an end of its own. */
  isFile: false,
  /**
   * Still true when nobody has shown it for a while: every page hears its news, or it never changes. All else is loaded
   * anew at its next look.
   */
  outlivesItsScreen: false,
  /** No call that is told of here outlives the page. */
  tellsOfCalls: false,
  /** Shown by the sidebar or a board: it may have changed while nobody could tell. */
  isList: false,
  /** Such a list of the chats of one stream. */
  isThreadList: false,
  /** Has names and photos of people in it. */
  showsPeople: false,
  /** The rest fills in beside the first page, or shows after a click: if it hangs, it holds up nothing. */
  isWaitedFor: true,
  /** Its key names no workspace, and it is of the active one. */
  isOfActiveTeam: false,
};
type QueryKind = typeof ORDINARY;

/** A kind of conversations each. */
const MESSAGES = {
  "thread-messages": {
    outlivesItsScreen: true,
    keptConversations: 25,
    freshMs: MESSAGES_FRESH_MS,
    showsPeople: true,
  },
  "global-dm-messages": {
    outlivesItsScreen: true,
    keptConversations: 10,
    freshMs: MESSAGES_FRESH_MS,
    showsPeople: true,
  },
  // One letter can outweigh all chats.
  "bridge-messages": {
    outlivesItsScreen: true,
    keptConversations: 0,
    freshMs: MESSAGES_FRESH_MS,
    showsPeople: true,
  },
};

/** By the first word of a query's key. */
const KINDS = {
  ...MESSAGES,

  "team-token": { outlivesItsScreen: true },
  "team-overview": { outlivesItsScreen: true, isKept: true, isList: true, showsPeople: true },
  "team-folders": { outlivesItsScreen: true, isKept: true },
  "team-chats": { isList: true, showsPeople: true },
  "global-chats": { outlivesItsScreen: true, isKept: true, isList: true, isWaitedFor: false },

  thread: { outlivesItsScreen: true, isKept: true, tellsOfCalls: true, showsPeople: true },
  "thread-documents": { isWaitedFor: false },
  "thread-relation-neighbours": { isWaitedFor: false },
  // The rows that show it scroll away and come back. It is outdated when its chat is left.
  "replied-message": { outlivesItsScreen: true, freshMs: HOUR },

  kanban: { isKept: true, tellsOfCalls: true, isList: true, isThreadList: true, showsPeople: true },
  "stream-threads": { isList: true, isThreadList: true, showsPeople: true },
  "stream-pinned-threads": {
    outlivesItsScreen: true,
    isKept: true,
    isList: true,
    isThreadList: true,
    showsPeople: true,
    isWaitedFor: false,
  },
  "stream-deck-top": { outlivesItsScreen: true, isWaitedFor: false },
  "stream-list-previews": { outlivesItsScreen: true, isWaitedFor: false },

  channels: { outlivesItsScreen: true, isKept: true, isList: true, showsPeople: true, isWaitedFor: false },
  "channel-catalog": { isKept: true, freshMs: TEN_MINUTES, isList: true },
  "channel-chats": { isList: true, showsPeople: true },
  "channel-thread": { showsPeople: true },
  "related-channel-chat": { freshMs: TEN_MINUTES },
  "bridge-topics": { outlivesItsScreen: true, isKept: true },
  "bridge-topic-thread": { outlivesItsScreen: true, freshMs: HOUR },

  agents: { outlivesItsScreen: true, isKept: true, isList: true, isWaitedFor: false },
  "agent-catalog": { freshMs: TEN_MINUTES, isList: true },
  // As those of apps, below.
  "team-agent-tokens": { outlivesItsScreen: true, freshMs: HOUR },

  "apps-catalog": { outlivesItsScreen: true, isKept: true, freshMs: TEN_MINUTES, isOfActiveTeam: true },
  "installed-apps": { outlivesItsScreen: true, isKept: true, isWaitedFor: false, isOfActiveTeam: true },
  "installed-app-detail": { isOfActiveTeam: true },
  "installed-app-role": { freshMs: TEN_MINUTES, isOfActiveTeam: true },
  "installed-app-users": { isOfActiveTeam: true },
  "installed-app-share-links": { isOfActiveTeam: true },
  "app-share-link": { isOfActiveTeam: true },
  "digital-user-profile": { outlivesItsScreen: true, freshMs: HOUR, isOfActiveTeam: true },
  // Each new one loads the page of its app anew, and open apps run on, each for its own workspace.
  "installed-app-token": { outlivesItsScreen: true, freshMs: HOUR },

  "app-transfer-offers": { outlivesItsScreen: true },
  "call-transcription-models": { outlivesItsScreen: true },
  "billing-balance": { outlivesItsScreen: true },
  "billing-history": { outlivesItsScreen: true },

  "user-profile": { freshMs: HOUR },
  "user-blocks": { outlivesItsScreen: true, freshMs: TEN_MINUTES, isWaitedFor: false },
  phonebook: { outlivesItsScreen: true, freshMs: TEN_MINUTES },

  "sticker-catalog": { outlivesItsScreen: true, freshMs: TEN_MINUTES },
  "sticker-packs-mine": { outlivesItsScreen: true, freshMs: TEN_MINUTES },
  "sticker-pack": { outlivesItsScreen: true },
  "sticker-pack-stickers": { outlivesItsScreen: true, freshMs: HOUR },
  "sticker-suggestions": { outlivesItsScreen: true, freshMs: TEN_MINUTES },

  attachment: { outlivesItsScreen: true, isFile: true, isWaitedFor: false },
  "thread-attachment": { outlivesItsScreen: true, isFile: true, isWaitedFor: false },
} satisfies Record<string, Partial<QueryKind>>;

export type QueryKindName = keyof typeof KINDS;

const kinds = new Map<unknown, QueryKind>(
  Object.entries(KINDS).map(([name, kind]) => [name, { ...ORDINARY, ...kind }]),
);

export const queryKindOf = (queryKey: QueryKey): QueryKind => kinds.get(queryKey[0]) ?? ORDINARY;

/** The query client asks this for every query that doesn't say otherwise. */
export const freshFor = ({ queryKey }: { queryKey: QueryKey }): number => queryKindOf(queryKey).freshMs;

export type MessageKind = keyof typeof MESSAGES;
export const MESSAGE_KINDS = Object.keys(MESSAGES) as MessageKind[];

/** Null where the key is of something else than messages. */
export const messageKindOf = (queryKey: QueryKey): MessageKind | null =>
  MESSAGE_KINDS.find((kind) => kind === queryKey[0]) ?? null;
