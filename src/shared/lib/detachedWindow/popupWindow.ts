const ALIVE_INTERVAL_MS = 2000;

/** The features of a window that opens over the middle of this one. */
export function centredPopup(width: number, height: number): string {
  const left = Math.max(0, Math.round(screenX + (outerWidth - width) / 2));
  const top = Math.max(0, Math.round(screenY + (outerHeight - height) / 2));
  return `popup=yes,width=${width},height=${height},left=${left},top=${top}`;
}

/** Tells the main windows what this one shows, as long as it lives: they may have been loaded anew since it opened. */
export function announceAlive(channelName: string, shown: object): () => void {
  const channel = new BroadcastChannel(channelName);
  const post = (type: "alive" | "closed") => channel.postMessage({ type, ...shown, at: Date.now() });
  const sayAlive = () => post("alive");
  const sayGoodbye = () => post("closed");
  sayAlive();
  const timer = setInterval(sayAlive, ALIVE_INTERVAL_MS);
  window.addEventListener("pagehide", sayGoodbye);
  return () => {
    clearInterval(timer);
    window.removeEventListener("pagehide", sayGoodbye);
    channel.close();
  };
}
