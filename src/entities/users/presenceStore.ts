import { create } from "zustand";
import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import type { LastSeenFields } from "./lastSeen";

interface PresenceState {
  online: ReadonlySet<string>;
  /** A list of everybody online has arrived. */
  bootstrapped: boolean;
  lastSeen: ReadonlyMap<string, LastSeenFields>;
  /** When the last word about somebody came, in epoch ms. */
  presenceAt: ReadonlyMap<string, number>;
  /** The whole list of who is online; an empty one means nobody. */
  applySnapshot(userIds: readonly unknown[]): void;
  applyUserPresence(userId: unknown, presence: { is_online: boolean } & LastSeenFields): void;
  applyLastSeen(entries: Iterable<readonly [userId: unknown, fields: LastSeenFields]>): void;
  reset(): void;
}

const MAX_ONLINE = 10_000;

const emptyPresence = () => ({
  online: new Set<string>(),
  bootstrapped: false,
  lastSeen: new Map<string, LastSeenFields>(),
  presenceAt: new Map<string, number>(),
});

/** Who is online in the workspace, by normalised user id. */
export const usePresenceStore = create<PresenceState>()((set) => ({
  ...emptyPresence(),

  applySnapshot(userIds) {
    if (userIds.length > MAX_ONLINE) {
      telemetry.addBreadcrumb({
        category: "presence",
        level: "warning",
        message: "online_users snapshot oversize, truncating",
        data: { received: userIds.length, limit: MAX_ONLINE },
      });
    }
    const ids = userIds.slice(0, MAX_ONLINE).map(normalizeWireId);
    set({ online: new Set(ids.filter((id) => id !== null)), bootstrapped: true });
  },

  applyUserPresence(userId, { is_online, last_seen_date = null, last_seen = null }) {
    const id = normalizeWireId(userId);
    if (!id) return;
    set(({ online, lastSeen, presenceAt }) => ({
      online: online.has(id) === is_online ? online : withMember(online, id, is_online),
      lastSeen: new Map(lastSeen).set(id, { last_seen_date, last_seen }),
      presenceAt: new Map(presenceAt).set(id, Date.now()),
    }));
  },

  applyLastSeen(entries) {
    set((state) => {
      const changed = new Map<string, LastSeenFields>();
      for (const [userId, fields] of entries) {
        const id = normalizeWireId(userId);
        if (!id || Object.keys(fields).length === 0) continue;
        const known = changed.get(id) ?? state.lastSeen.get(id);
        const next = { ...known, ...fields };
        if (known?.last_seen_date !== next.last_seen_date || known?.last_seen !== next.last_seen) {
          changed.set(id, next);
        }
      }
      return changed.size > 0 ? { lastSeen: new Map([...state.lastSeen, ...changed]) } : state;
    });
  },

  reset: () => set(emptyPresence()),
}));

function withMember(ids: ReadonlySet<string>, id: string, isIn: boolean): Set<string> {
  const next = new Set(ids);
  if (isIn) next.add(id);
  else next.delete(id);
  return next;
}
