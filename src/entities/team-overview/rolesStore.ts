import { create } from "zustand";
import { translate } from "@/shared/lib/i18n/translate";
import { loadTeamOverview } from "./api";
import type { MemberRole } from "./records";

interface TeamRoles {
  loading: boolean;
  error: string | null;
  initialized: boolean;
  teamId: string | null;
  /** From a member's id as text to the key of the two other maps. */
  userKeyById: ReadonlyMap<string, string>;
  userTypeByKey: ReadonlyMap<string, MemberRole>;
  userIdByKey: ReadonlyMap<string, string>;
}

interface TeamRolesState extends TeamRoles {
  init(teamId: string): Promise<void>;
  reset(): void;
}

const EMPTY: TeamRoles = {
  loading: false,
  error: null,
  initialized: false,
  teamId: null,
  userKeyById: new Map(),
  userTypeByKey: new Map(),
  userIdByKey: new Map(),
};

/** A load that was overtaken by a reset changes nothing. */
let generation = 0;

/** What the members of a workspace may do, for its settings. A member's key is the person's uuid where there is one. */
export const useTeamRolesStore = create<TeamRolesState>()((set, get) => ({
  ...EMPTY,

  async init(teamId) {
    const { loading, initialized, teamId: known } = get();
    if (loading || (initialized && known === teamId)) return;
    const own = ++generation;
    set({ loading: true, initialized: false, error: null, teamId });
    try {
      const { users } = await loadTeamOverview(teamId);
      if (own !== generation) return;
      const keyed = users.map((user) => ({ ...user, key: user.uuid ?? `id:${user.id}` }));
      set({
        loading: false,
        initialized: true,
        userKeyById: new Map(keyed.map(({ id, key }) => [String(id), key])),
        userTypeByKey: new Map(keyed.map(({ type, key }) => [key, type])),
        userIdByKey: new Map(keyed.map(({ id, key }) => [key, id])),
      });
    } catch (error) {
      if (own !== generation) return;
      const message = error instanceof Error ? error.message : "";
      set({ loading: false, error: message || translate("Ошибка загрузки ролей") });
    }
  },

  reset() {
    generation++;
    set(EMPTY);
  },
}));
