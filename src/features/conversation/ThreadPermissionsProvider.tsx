import { createContext, type ReactNode, useContext } from "react";
import { DEFAULT_THREAD_PERMISSIONS, type ThreadPermissions } from "@/entities/threads/permissions";

const ImposedPermissionsContext = createContext<ThreadPermissions | null>(null);

/** Every conversation below takes this set, whatever its own rights say. */
export function ThreadPermissionsProvider({
  permissions = DEFAULT_THREAD_PERMISSIONS,
  children,
}: {
  permissions?: ThreadPermissions;
  children: ReactNode;
}) {
  return <ImposedPermissionsContext value={permissions}>{children}</ImposedPermissionsContext>;
}

/** Null: nothing is imposed. */
export const useImposedPermissions = () => useContext(ImposedPermissionsContext);
