import { readLocalJson, writeLocalJson } from "@/shared/lib/storage/localStore";
import { asNumber, asRecord } from "@/shared/lib/wire/fields";

export interface MediaDimensions {
  width: number;
  height: number;
}

const STORAGE_KEY = "qlo.attachmentDimensions.v1";
const MAX_ENTRIES = 3000;
const SAVE_MS = 1000;

/** The newest at the end. */
let known: Map<string, MediaDimensions> | undefined;
let isSaveDue = false;

/** The size that a picture had when it was last seen, so that its place is kept before it loads. */
export function getAttachmentDimensions(id: string): MediaDimensions | undefined {
  known ??= load();
  return known.get(id);
}

export function rememberAttachmentDimensions(id: string, width: number, height: number): void {
  if (!(width > 0 && height > 0)) return;
  known ??= load();
  const before = known.get(id);
  if (before?.width === width && before.height === height) return;
  known.delete(id);
  const [oldest] = known.keys();
  if (known.size >= MAX_ENTRIES && oldest !== undefined) known.delete(oldest);
  known.set(id, { width, height });
  if (isSaveDue) return;
  isSaveDue = true;
  setTimeout(() => {
    if (typeof requestIdleCallback === "function") requestIdleCallback(save, { timeout: SAVE_MS });
    else save();
  }, SAVE_MS);
}

function load(): Map<string, MediaDimensions> {
  const loaded = new Map<string, MediaDimensions>();
  for (const [id, value] of Object.entries(asRecord(readLocalJson(STORAGE_KEY)) ?? {})) {
    const width = asNumber(asRecord(value)?.width) ?? 0;
    const height = asNumber(asRecord(value)?.height) ?? 0;
    if (width > 0 && height > 0) loaded.set(id, { width, height });
    if (loaded.size === MAX_ENTRIES) break;
  }
  return loaded;
}

function save(): void {
  isSaveDue = false;
  writeLocalJson(STORAGE_KEY, Object.fromEntries(known ?? []));
}
