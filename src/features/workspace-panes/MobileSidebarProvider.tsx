import { createContext, type ReactNode, use, useMemo, useState } from "react";

interface MobileSidebar {
  open: boolean;
  setOpen(open: boolean): void;
  toggle(): void;
}

const MobileSidebarContext = createContext<MobileSidebar | null>(null);

/** Lets any screen open or close the drawer of the mobile layout. */
export function MobileSidebarProvider({ children }: { children: ReactNode }) {
  const [open, setOpen] = useState(false);
  const sidebar = useMemo(() => ({ open, setOpen, toggle: () => setOpen((was) => !was) }), [open]);
  return <MobileSidebarContext value={sidebar}>{children}</MobileSidebarContext>;
}

export function useMobileSidebar(): MobileSidebar {
  const sidebar = use(MobileSidebarContext);
  if (!sidebar) throw new Error("useMobileSidebar must be used within MobileSidebarProvider");
  return sidebar;
}
