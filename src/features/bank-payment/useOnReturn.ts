import { useEffect, useEffectEvent } from "react";
import { isDocumentVisible } from "@/shared/lib/page-lifecycle/useDocumentVisible";

/**
 * Runs whenever somebody comes back to this page, as from the bank. A window beside the browser was never hidden: it
 * only gets the focus again.
 */
export function useOnReturn(onReturn: () => void, enabled: boolean): void {
  const come = useEffectEvent(() => {
    if (isDocumentVisible()) onReturn();
  });
  useEffect(() => {
    if (!enabled) return;
    window.addEventListener("focus", come);
    document.addEventListener("visibilitychange", come);
    return () => {
      window.removeEventListener("focus", come);
      document.removeEventListener("visibilitychange", come);
    };
  }, [enabled]);
}
