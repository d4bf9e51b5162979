import { useCallback, useEffect, useRef } from "react";
import { useLocation, useNavigate, useNavigationType } from "react-router";
import { readTab, writeTab } from "../storage/tabStore";

const DEPTH_KEY = "qlo.spaHistoryDepth";

/** How many entries of the tab's history lie behind this one and belong to the client. */
function readDepth(): number {
  return Math.max(0, Number.parseInt(readTab(DEPTH_KEY) ?? "", 10) || 0);
}

function changeDepth(by: number): void {
  writeTab(DEPTH_KEY, String(Math.max(0, readDepth() + by)));
}

/** Mounted once, by the main layout: nobody else counts, also not the back buttons. */
export function useSpaHistoryDepthTracker(): void {
  const location = useLocation();
  const navigationType = useNavigationType();
  const counted = useRef(location);
  useEffect(() => {
    if (counted.current === location) return;
    counted.current = location;
    if (navigationType === "PUSH") changeDepth(1);
    if (navigationType === "POP") changeDepth(-1);
  }, [location, navigationType]);
}

/** Goes back inside the client, never to the page that was open before it. */
export function useBackNavigation(fallbackPath = "/"): () => void {
  const navigate = useNavigate();
  return useCallback(() => {
    if (readDepth() > 0) navigate(-1);
    else navigate(fallbackPath, { replace: true });
  }, [navigate, fallbackPath]);
}
