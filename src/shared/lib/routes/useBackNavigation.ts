import { useCallback, useEffect, useRef } from "react";
import { type NavigateOptions, useLocation, useNavigate } from "react-router";
import { useIsMobileLayout } from "../platform/useIsMobileLayout";
import { hasOpenLayer } from "./useCloseOnBack";

/** What the router and this file keep in an entry of the browser's history. */
interface HistoryState {
  /** The router's count of entries, from 0: what lies before that one isn't the client. */
  idx: number;
  /** The path of the entry before, if it belongs to the same workspace. */
  behind?: string;
}

const readState = (): HistoryState | null => history.state;

/** Mounted once, by the main layout. */
export function useNotePageBehind(workspaceId: string | null): void {
  const location = useLocation();
  const last = useRef<HistoryState & { path: string; workspaceId: string | null }>(null);
  useEffect(() => {
    const state = readState();
    if (!state) return;
    const { idx } = state;
    let { behind } = state;
    // Where an entry is replaced, the router forgets what else it held.
    if (last.current?.idx === idx) behind = last.current.behind;
    if (last.current?.idx === idx - 1) {
      behind = last.current.workspaceId === workspaceId ? last.current.path : undefined;
    }
    if (behind !== state.behind) history.replaceState({ ...state, behind }, "");
    last.current = { idx, behind, path: location.pathname, workspaceId };
  }, [location, workspaceId]);
}

/** Goes back inside the client, never to the page that was open before it. */
export function useBackNavigation(fallbackPath = "/"): () => void {
  const navigate = useNavigate();
  return useCallback(() => {
    if ((readState()?.idx ?? 0) > 0) navigate(-1);
    else navigate(fallbackPath, { replace: true });
  }, [navigate, fallbackPath]);
}

/**
 * Leads from a page to the list above it. On phones this is a step back where one came from there, and elsewhere the list
 * takes the page's place: otherwise the phone's own Back would open the page again.
 */
export function useReturnTo(): (path: string, options?: NavigateOptions) => void {
  const navigate = useNavigate();
  const isMobile = useIsMobileLayout();
  return useCallback(
    (path, options) => {
      // A step back would only close what is open over the page.
      if (isMobile && readState()?.behind === path && !hasOpenLayer()) void navigate(-1);
      else void navigate(path, { replace: isMobile, ...options });
    },
    [navigate, isMobile],
  );
}
