import { useSyncExternalStore } from "react";

function subscribe(listener: () => void): () => void {
  document.addEventListener("visibilitychange", listener);
  return () => document.removeEventListener("visibilitychange", listener);
}

export const isDocumentVisible = () => document.visibilityState === "visible";

export const useDocumentVisible = () => useSyncExternalStore(subscribe, isDocumentVisible, () => true);
