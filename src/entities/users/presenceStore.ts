import { create } from "zustand";
import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { withoutAbsent } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import type { LastSeenFields } from "./lastSeen";

interface PresenceState {
  online: ReadonlySet<string>;
  /** The same of everybody in the personal space, also of people whom the workspace doesn't know. */
  personalOnline: ReadonlySet<string>;
  /** A list of everybody online has arrived. */
  bootstrapped: boolean;
  lastSeen: ReadonlyMap<string, LastSeenFields>;
  /** When the last word about somebody came, in epoch ms. */
  presenceAt: ReadonlyMap<string, number>;
  /** The whole list of who was online at that time; an empty one means nobody. Later news of somebody stands. */
  applySnapshot(userIds: readonly unknown[], at?: number): void;
  applyUserPresence(userId: unknown, presence: { isOnline: boolean } & LastSeenFields): void;
  applyLastSeen(entries: Iterable<readonly [userId: unknown, fields: LastSeenFields]>): void;
  /** Forgets the workspace, and keeps what the personal space has told. */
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
  personalOnline: new Set(),

  applySnapshot(userIds, at = Date.now()) {
    if (userIds.length > MAX_ONLINE) {
      telemetry.addBreadcrumb({
        category: "presence",
        level: "warning",
        message: "online_users snapshot oversize, truncating",
        data: { received: userIds.length, limit: MAX_ONLINE },
      });
    }
    const ids = userIds.slice(0, MAX_ONLINE).map(normalizeWireId);
    set(({ online, presenceAt }) => {
      const next = new Set(ids.filter((id) => id !== null));
      for (const [id, toldAt] of presenceAt) {
        // A clock that was set back must not keep all lists out.
        if (toldAt <= at || toldAt > Date.now()) continue;
        if (online.has(id)) next.add(id);
        else next.delete(id);
      }
      return { online: next, bootstrapped: true };
    });
  },

  applyUserPresence(userId, { isOnline, lastSeenDate = null, lastSeen: rough = null }) {
    const id = normalizeWireId(userId);
    if (!id) return;
    set(({ online, lastSeen, presenceAt }) => ({
      online: online.has(id) === isOnline ? online : withMember(online, id, isOnline),
      lastSeen: new Map(lastSeen).set(id, { lastSeenDate, lastSeen: rough }),
      presenceAt: new Map(presenceAt).set(id, Date.now()),
    }));
  },

  applyLastSeen(entries) {
    set((state) => {
      const changed = new Map<string, LastSeenFields>();
      for (const [userId, { lastSeenDate, lastSeen }] of entries) {
        const id = normalizeWireId(userId);
        // Whole records of people come here too.
        const fields = withoutAbsent({ lastSeenDate, lastSeen });
        if (!id || Object.keys(fields).length === 0) continue;
        const known = changed.get(id) ?? state.lastSeen.get(id);
        const next = { ...known, ...fields };
        if (known?.lastSeenDate !== next.lastSeenDate || known?.lastSeen !== next.lastSeen) {
          changed.set(id, next);
        }
      }
      return changed.size > 0 ? { lastSeen: new Map([...state.lastSeen, ...changed]) } : state;
    });
  },

  reset: () => set(emptyPresence()),
}));

registerResetStep(() => usePresenceStore.setState({ personalOnline: new Set() }));

export const isOnline = ({ online, personalOnline }: PresenceState, id: string): boolean =>
  online.has(id) || personalOnline.has(id);

function withMember(ids: ReadonlySet<string>, id: string, isIn: boolean): Set<string> {
  const next = new Set(ids);
  if (isIn) next.add(id);
  else next.delete(id);
  return next;
}
