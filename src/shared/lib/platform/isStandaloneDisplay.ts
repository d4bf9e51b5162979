/** True when the client was installed from the browser and runs in a window of its own. */
export function isStandaloneDisplay(): boolean {
  if (typeof window === "undefined") return false;
  // Safari on iOS tells it only this way.
  const { standalone } = navigator as Navigator & { standalone?: boolean };
  return standalone === true || window.matchMedia?.("(display-mode: standalone)").matches === true;
}
