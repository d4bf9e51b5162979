import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useLayoutEffect,
  useMemo,
  useState,
} from "react";

/** What the page inside a workspace tells the frame around it. */
interface TeamWorkspace {
  /** The toolbar that the page wants; only the toolbar looks inside. */
  toolbarConfig: object | null;
  isContentLoading: boolean;
  /** Null for the frame's own placeholder. */
  contentSkeleton: ReactNode;
  hideToolbar: boolean;
  setToolbarConfig(config: object | null): void;
  setContentLoading(isLoading: boolean): void;
  setContentSkeleton(skeleton: ReactNode): void;
  /** Counted: the toolbar returns when everybody who hid it has taken that back. */
  setHideToolbar(isHidden: boolean): void;
}

const TeamWorkspaceContext = createContext<TeamWorkspace | null>(null);

export function TeamWorkspaceProvider({ children }: { children: ReactNode }) {
  const [toolbarConfig, setToolbarConfig] = useState<object | null>(null);
  const [isContentLoading, setContentLoading] = useState(false);
  const [contentSkeleton, setContentSkeleton] = useState<ReactNode>(null);
  const [hideRequests, setHideRequests] = useState(0);
  const setHideToolbar = useCallback(
    (isHidden: boolean) => setHideRequests((count) => Math.max(0, count + (isHidden ? 1 : -1))),
    [],
  );
  const hideToolbar = hideRequests > 0;

  const workspace = useMemo(
    () => ({
      toolbarConfig,
      isContentLoading,
      contentSkeleton,
      hideToolbar,
      setToolbarConfig,
      setContentLoading,
      setContentSkeleton,
      setHideToolbar,
    }),
    [toolbarConfig, isContentLoading, contentSkeleton, hideToolbar, setHideToolbar],
  );
  return <TeamWorkspaceContext value={workspace}>{children}</TeamWorkspaceContext>;
}

export function useTeamWorkspace(): TeamWorkspace {
  const workspace = useContext(TeamWorkspaceContext);
  if (!workspace) throw new Error("useTeamWorkspace must be used within TeamWorkspaceProvider");
  return workspace;
}

/** Before the page is painted, so that the toolbar does not flash. */
export function useHideTeamToolbar(enabled = true): void {
  const { setHideToolbar } = useTeamWorkspace();
  useLayoutEffect(() => {
    if (!enabled) return;
    setHideToolbar(true);
    return () => setHideToolbar(false);
  }, [enabled, setHideToolbar]);
}
