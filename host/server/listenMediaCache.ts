import { ipcMain } from "electron";
import { DESKTOP_CHANNELS, type MediaCacheStats } from "../../src/shared/lib/desktop/contract.ts";
import { host } from "../state.ts";
import type { MediaCache } from "./mediaCache.ts";
import { parseMediaCacheRequest } from "./mediaRules.ts";

const MEDIA_CACHE_ENFORCE_MS = 60 * 60 * 1000;

export function listenMediaCache(cache: MediaCache): void {
  ipcMain.handle(
    DESKTOP_CHANNELS.mediaCache,
    async (_event, payload: unknown): Promise<MediaCacheStats | null> => {
      const request = parseMediaCacheRequest(payload);
      if (!request) return null;
      if (request.op === "clear") await cache.clear(request.kind);
      if (request.op === "set-settings") await cache.setSettings(request.settings);
      return cache.stats();
    },
  );
  const enforce = () =>
    void cache
      .enforce()
      .catch((error) => host.log("server", "media cache unavailable", { reason: String(error) }));
  enforce();
  setInterval(enforce, MEDIA_CACHE_ENFORCE_MS).unref();
}
