import { useCallback } from "react";
import { create, useStore } from "zustand";
import { persist, type StorageValue } from "zustand/middleware";
import { debouncedJsonStorage } from "@/shared/lib/storage/debouncedJsonStorage";
import { asRecord, withoutAbsent } from "@/shared/lib/wire/fields";
import { number, type Parsed, record, text } from "@/shared/lib/wire/record";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

/** What this client itself saw of a sidebar item, as it also stores it. Times are epoch ms. */
export type SidebarActivityEntry = Parsed<typeof parseEntry>;
const parseEntry = record({
  lastActivity: number("lastActivity"),
  previewText: text("previewText").optional,
  /** When the shown message was written. */
  previewTs: number("previewTs").optional,
  /** When the preview was put here. */
  previewSetAt: number("previewSetAt").optional,
  previewMessageId: text("previewMessageId").optional,
  /** A stream's preview comes from one of its threads. */
  previewThreadId: text("previewThreadId").optional,
  /** The latest mention not seen yet. */
  mentionedAt: number("mentionedAt").nullable,
  mentionCount: number("mentionCount").optional,
});

type Id = string;
type Entries = Record<string, SidebarActivityEntry>;
type Lookup = (itemId: Id) => SidebarActivityEntry | undefined;

interface SidebarActivityState {
  /** A workspace's entries are replaced in place, so that a message costs the same however many there are. */
  byTeam: Readonly<Record<string, Entries>>;
  /** Counts a workspace's changes, which its entries as a whole don't show. */
  revisions: Readonly<Record<string, number>>;
  bump(teamId: Id, itemId: Id, ts: number): void;
  setPreview(
    teamId: Id,
    itemId: Id,
    text: string,
    ts: number,
    source?: { messageId?: string; threadId?: string },
  ): void;
  /** Never replaces a newer preview. */
  seedPreview(teamId: Id, itemId: Id, text: string, ts: number): void;
  seedPreviews(teamId: Id, previews: readonly { itemId: Id; text: string; ts: number }[]): void;
  /** What the service says was last, unless something was seen here after the fetch began. */
  syncPreviews(
    teamId: Id,
    previews: readonly { itemId: Id; text: string | null; ts: number; messageId?: string }[],
    fetchedAt: number,
  ): void;
  /** For a thread that left the stream. */
  clearThreadPreview(teamId: Id, itemId: Id, threadId: Id, messageIds: ReadonlySet<string>): void;
  clearPreview(teamId: Id, itemId: Id): void;
  markMentioned(teamId: Id, itemId: Id, ts: number): void;
  clearMention(teamId: Id, itemId: Id): void;
  get(teamId: Id, itemId: Id): SidebarActivityEntry | undefined;
  clearAll(): void;
}

const STORAGE_KEY = "ui.sidebar.activity";
const MAX_ENTRIES = 500;

/** Components read it with `useSidebarActivityLookup`. */
export const sidebarActivityStore = create<SidebarActivityState>()(
  persist(
    (set, get) => {
      /** `change` gives back the entry itself, or nothing, when there is nothing to write. */
      const changeEntries = <Item extends { itemId: Id }>(
        teamId: Id,
        items: readonly Item[],
        change: (entry: SidebarActivityEntry | undefined, item: Item) => SidebarActivityEntry | undefined,
      ) => {
        const team = teamId;
        const { byTeam, revisions } = get();
        const entries = byTeam[team] ?? {};
        let isChanged = false;
        let hasGrown = false;
        for (const item of items) {
          const key = item.itemId;
          const entry = entries[key];
          const changed = change(entry, item);
          if (!changed || changed === entry) continue;
          entries[key] = changed;
          isChanged = true;
          hasGrown ||= !entry;
        }
        if (!isChanged) return;
        if (hasGrown) dropOldest(entries);
        set({
          byTeam: { ...byTeam, [team]: entries },
          revisions: { ...revisions, [team]: (revisions[team] ?? 0) + 1 },
        });
      };
      const changeEntry = (
        teamId: Id,
        itemId: Id,
        change: (entry: SidebarActivityEntry | undefined) => SidebarActivityEntry | undefined,
      ) => changeEntries(teamId, [{ itemId }], change);

      return {
        byTeam: {},
        revisions: {},

        bump: (teamId, itemId, ts) =>
          changeEntry(teamId, itemId, (entry) =>
            entry && entry.lastActivity >= ts ? entry : { ...entry, lastActivity: latest(entry, ts) },
          ),

        setPreview: (teamId, itemId, text, ts, { messageId, threadId } = {}) =>
          changeEntry(teamId, itemId, (entry) =>
            showsAlready(entry, text, ts)
              ? entry
              : withPreview(entry, { text, ts, messageId, threadId, now: Date.now() }),
          ),

        seedPreview: (teamId, itemId, text, ts) => get().seedPreviews(teamId, [{ itemId, text, ts }]),

        seedPreviews(teamId, previews) {
          const now = Date.now();
          changeEntries(teamId, previews, (entry, { text, ts }) => {
            if (!maySeed(entry, text, ts)) return entry;
            const { previewMessageId: messageId, previewThreadId: threadId } = entry ?? {};
            return withPreview(entry, { text, ts, messageId, threadId, now });
          });
        },

        syncPreviews(teamId, previews, fetchedAt) {
          const now = Date.now();
          changeEntries(teamId, previews, (entry, { text, ts, messageId }) => {
            const isOlder = entry?.previewText !== undefined && (entry.previewSetAt ?? 0) < fetchedAt;
            if (text === null) return isOlder ? withoutPreview(entry) : entry;
            if (entry?.previewText === text && entry.previewTs === ts) return entry;
            if (!isOlder && !maySeed(entry, text, ts)) return entry;
            return withPreview(entry, { text, ts, messageId, now });
          });
        },

        clearThreadPreview: (teamId, itemId, threadId, messageIds) =>
          changeEntry(teamId, itemId, (entry) => {
            if (entry?.previewText === undefined) return entry;
            const { previewThreadId, previewMessageId } = entry;
            const isFromThread =
              (previewThreadId !== undefined && previewThreadId === normalizeWireId(threadId)) ||
              (previewMessageId !== undefined && messageIds.has(previewMessageId));
            return isFromThread ? withoutPreview(entry) : entry;
          }),

        clearPreview: (teamId, itemId) =>
          changeEntry(teamId, itemId, (entry) =>
            entry?.previewText === undefined ? entry : withoutPreview({ ...entry, mentionCount: undefined }),
          ),

        markMentioned: (teamId, itemId, ts) =>
          changeEntry(teamId, itemId, (entry) => {
            if (entry?.mentionedAt === ts) return entry;
            const isActive = (entry?.mentionedAt ?? null) !== null;
            return {
              lastActivity: 0,
              ...entry,
              mentionedAt: ts,
              mentionCount: isActive ? (entry?.mentionCount ?? 1) + 1 : 1,
            };
          }),

        clearMention: (teamId, itemId) =>
          changeEntry(teamId, itemId, (entry) =>
            (entry?.mentionedAt ?? null) === null || !entry
              ? entry
              : { ...entry, mentionedAt: null, mentionCount: 0 },
          ),

        get: (teamId, itemId) => get().byTeam[teamId]?.[itemId],

        clearAll() {
          set({ byTeam: {} });
          // Not in a while: an account switch drops what is still waiting to be written, this included.
          sidebarActivityStore.persist.clearStorage();
        },
      };
    },
    {
      name: STORAGE_KEY,
      storage: debouncedJsonStorage<StorageValue<Pick<SidebarActivityState, "byTeam">>>(1000),
      partialize: ({ byTeam }) => ({ byTeam }),
      merge: (stored, state) => ({ ...state, byTeam: parseStored(stored) }),
    },
  ),
);

/** The entries of one workspace by item id; a new function only when one of them has changed. */
export function useSidebarActivityLookup(teamId: Id | null | undefined): Lookup {
  const team = teamId ?? "";
  const entries = useStore(sidebarActivityStore, ({ byTeam }) => byTeam[team]);
  const revision = useStore(sidebarActivityStore, ({ revisions }) => revisions[team]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the revision says when the entries differ
  return useCallback((itemId) => entries?.[itemId], [entries, revision]);
}

export function isMentionActive(entry: SidebarActivityEntry | undefined, unreadCount: number): boolean {
  return (entry?.mentionedAt ?? null) !== null && unreadCount > 0;
}

export function effectiveMentionCount(entry: SidebarActivityEntry | undefined, unreadCount: number): number {
  if (!isMentionActive(entry, unreadCount)) return 0;
  return Math.min(Math.max(1, entry?.mentionCount ?? 1), unreadCount);
}

export function previewTsOf(entry: SidebarActivityEntry | undefined): number {
  return entry?.previewTs ?? 0;
}

function latest(entry: SidebarActivityEntry | undefined, ts: number): number {
  return Math.max(entry?.lastActivity ?? 0, ts);
}

function showsAlready(entry: SidebarActivityEntry | undefined, text: string, ts: number): boolean {
  return entry?.previewText === text && entry.previewTs === ts && entry.lastActivity >= ts;
}

function maySeed(entry: SidebarActivityEntry | undefined, text: string, ts: number): boolean {
  const isNewer = entry?.previewText !== undefined && previewTsOf(entry) > ts;
  return !isNewer && !showsAlready(entry, text, ts);
}

function withPreview(
  entry: SidebarActivityEntry | undefined,
  preview: { text: string; ts: number; now: number; messageId?: string; threadId?: string },
): SidebarActivityEntry {
  return withoutAbsent({
    ...entry,
    lastActivity: latest(entry, preview.ts),
    previewText: preview.text,
    previewTs: preview.ts,
    previewSetAt: preview.now,
    previewMessageId: preview.messageId,
    previewThreadId: preview.threadId,
  });
}

function withoutPreview({ lastActivity, mentionedAt, mentionCount }: SidebarActivityEntry) {
  return withoutAbsent({ lastActivity, mentionedAt, mentionCount });
}

function dropOldest(entries: Entries): void {
  const all = Object.entries(entries);
  const excess = all.length - MAX_ENTRIES;
  if (excess <= 0) return;
  all.sort(([, a], [, b]) => a.lastActivity - b.lastActivity);
  for (const [key] of all.slice(0, excess)) delete entries[key];
}

function parseStored(stored: unknown): Record<string, Entries> {
  const teams = Object.entries(asRecord(asRecord(stored)?.byTeam) ?? {});
  return Object.fromEntries(
    teams.map(([team, entries]) => [
      team,
      Object.fromEntries(
        Object.entries(asRecord(entries) ?? {}).flatMap(([item, entry]) => {
          const parsed = parseEntry(entry);
          return parsed ? [[item, parsed]] : [];
        }),
      ),
    ]),
  );
}
