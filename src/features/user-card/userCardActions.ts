import { createContext, useContext } from "react";
import type { AnyPersonId } from "@/shared/lib/wire/ids";

/** What the card of a person can do; whatever is missing isn't offered. */
export interface UserCardActions {
  /**
   * Opens the personal chat with somebody, a new one if need be. It tells its failures itself. `quote`: of a message
   * that is answered there.
   */
  openChat?: (userId: AnyPersonId, name: string, quote?: string) => Promise<void>;
}

export const UserCardActionsContext = createContext<UserCardActions>({});

export const useUserCardActions = () => useContext(UserCardActionsContext);
