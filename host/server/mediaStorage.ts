/*
 * Keeps media files on disk with an index of their size, type and last use in memory. Each file is
 * a pair: the content under its hash, and a ".json" beside it with the type. The first call of
 * ready builds the index and reads the settings, and later calls share that run; has, fits, open
 * and save don't wait for it, so callers await ready before them. Saving a file or changing the
 * settings starts enforce, which removes what is too old and then, if the total is over the limit,
 * what was used longest ago.
 */
import { randomBytes } from "node:crypto";
import { mkdir, open, readdir, readFile, rename, rm, stat, utimes, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type {
  MediaCacheSettings,
  MediaCacheStats,
  MediaKind,
} from "../../src/shared/lib/desktop/contract.ts";
import {
  DEFAULT_MEDIA_CACHE_SETTINGS,
  kindOfType,
  MEDIA_KINDS,
  safeMediaType,
  sanitizeSettings,
} from "./mediaRules.ts";

const META_SUFFIX = ".json";
/** Room for what comes next, so that not every new file makes others go. */
const EVICT_TARGET_RATIO = 0.9;

interface MediaCacheEntry {
  size: number;
  type: string;
  kind: MediaKind;
  /**
   * In milliseconds. It outlives a restart as the modification time of the file: open writes it
   * there and loadEntry reads it back.
   */
  lastAccess: number;
}

/** The files of the media cache in their folder, each named by a hash, as many and as old as the settings allow. */
export function createMediaStorage(dir: string, now: () => number) {
  const settingsFile = join(dir, "settings.json");
  const filesDir = join(dir, "files");
  const entries = new Map<string, MediaCacheEntry>();
  let settings = DEFAULT_MEDIA_CACHE_SETTINGS;
  let loaded: Promise<void> | null = null;

  const fileOf = (hash: string) => join(filesDir, hash);
  const metaOf = (hash: string) => fileOf(hash) + META_SUFFIX;
  // With a limit of 1000 bytes, 900 fits and 901 doesn't. A larger file would push the total past
  // the eviction target by itself.
  const fits = (bytes: number) =>
    settings.limitBytes === null || !(bytes > settings.limitBytes * EVICT_TARGET_RATIO);

  /** A folder that can't be read may be readable later. */
  function ready(): Promise<void> {
    loaded ??= load().catch((error) => {
      loaded = null;
      throw error;
    });
    return loaded;
  }

  async function load(): Promise<void> {
    await mkdir(filesDir, { recursive: true });
    // A missing settings file gives the defaults, and so does broken JSON, which parseJson turns
    // into null.
    settings = await readFile(settingsFile, "utf8").then(
      (text) => sanitizeSettings(parseJson(text)),
      () => DEFAULT_MEDIA_CACHE_SETTINGS,
    );
    const names = new Set(await readdir(filesDir));
    // A leftover such as "abc.1f2e3d4c.tmp" has no "abc.1f2e3d4c.tmp.json" beside it, so it goes.
    // Metadata without content fails in loadEntry and goes too.
    for (const name of names) {
      if (name.endsWith(META_SUFFIX)) await loadEntry(name.slice(0, -META_SUFFIX.length));
      // An application that ended in the middle of a download leaves files that nothing else would ever find.
      else if (!names.has(name + META_SUFFIX)) await discard(fileOf(name));
    }
  }

  async function loadEntry(hash: string): Promise<void> {
    try {
      // The stored type passes the same list as a fresh download, so an entry whose type isn't on
      // it is removed instead of served.
      const type = safeMediaType(JSON.parse(await readFile(metaOf(hash), "utf8")).type);
      if (!type) throw new Error("unsafe media type");
      const { size, mtimeMs } = await stat(fileOf(hash));
      entries.set(hash, { size, type, kind: kindOfType(type), lastAccess: mtimeMs });
    } catch {
      await remove(hash);
    }
  }

  async function remove(hash: string): Promise<void> {
    // The index forgets the file first, so no new open finds it while the two deletions run.
    entries.delete(hash);
    await discard(fileOf(hash));
    await discard(metaOf(hash));
  }

  async function enforce(): Promise<void> {
    await ready();
    const { keepMs, limitBytes } = settings;
    if (keepMs !== null) {
      for (const [hash, { lastAccess }] of [...entries]) {
        if (now() - lastAccess > keepMs) await remove(hash);
      }
    }
    // With a limit of 1000, a total of 1000 stays as it is. At 1050, files of 100 bytes go, oldest
    // use first, until 850 is left, the first total not above 900.
    let total = [...entries.values()].reduce((sum, { size }) => sum + size, 0);
    if (limitBytes === null || total <= limitBytes) return;
    for (const [hash, { size }] of [...entries].sort(([, a], [, b]) => a.lastAccess - b.lastAccess)) {
      if (fits(total)) break;
      await remove(hash);
      total -= size;
    }
  }

  return {
    ready,
    enforce,
    has: (hash: string) => entries.has(hash),
    /** Whether a file of this size may be kept at all. */
    fits,
    async save(hash: string, type: string, body: Response["body"]): Promise<void> {
      // The random part keeps two downloads of one hash, one for a request and one in the
      // background, from writing into the same file.
      const temporary = `${fileOf(hash)}.${randomBytes(4).toString("hex")}.tmp`;
      try {
        await writeFile(temporary, body ?? "");
        const { size } = await stat(temporary);
        // The type is written before the rename, so content that appears under its hash already
        // has its metadata.
        await writeFile(metaOf(hash), JSON.stringify({ type }));
        await rename(temporary, fileOf(hash));
        entries.set(hash, { size, type, kind: kindOfType(type), lastAccess: now() });
      } catch (error) {
        await discard(temporary);
        throw error;
      }
      // Not awaited, so whoever waits for the save doesn't wait for evictions as well.
      void enforce();
    },
    /** For somebody who looks at the file now. Null when it isn't here. */
    async open(hash: string) {
      const entry = entries.get(hash);
      if (!entry) return null;
      const file = await open(fileOf(hash)).catch(() => null);
      if (!file) {
        // Somebody has cleaned up the folder: the file is fetched again.
        entries.delete(hash);
        return null;
      }
      entry.lastAccess = now();
      const touched = new Date(entry.lastAccess);
      // Also not awaited: if it fails, the use still counts in memory and is lost only at the next
      // start.
      utimes(fileOf(hash), touched, touched).catch(() => {});
      return { file, size: entry.size, type: entry.type };
    },
    async stats(): Promise<MediaCacheStats> {
      await ready();
      const usageOf = (kind?: MediaKind) => {
        const some = [...entries.values()].filter((entry) => !kind || entry.kind === kind);
        return { bytes: some.reduce((sum, { size }) => sum + size, 0), count: some.length };
      };
      const { bytes: totalBytes, count } = usageOf();
      const byKind = Object.fromEntries(MEDIA_KINDS.map((kind) => [kind, usageOf(kind)]));
      return { totalBytes, count, byKind: byKind as MediaCacheStats["byKind"], settings: { ...settings } };
    },
    async clear(kind?: MediaKind): Promise<void> {
      await ready();
      for (const [hash, entry] of [...entries]) if (!kind || entry.kind === kind) await remove(hash);
    },
    async setSettings(value: unknown): Promise<MediaCacheSettings> {
      await ready();
      // The new limits apply in memory at once, and enforce then brings the files already kept
      // within them.
      settings = sanitizeSettings(value);
      await writeFile(settingsFile, JSON.stringify(settings));
      await enforce();
      return { ...settings };
    },
  };
}

/**
 * A missing path is no error and other failures are swallowed, so remove never rejects and its
 * callers go on to the next file.
 */
const discard = (path: string) => rm(path, { force: true }).catch(() => {});

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}
