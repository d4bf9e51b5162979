import { readLocal, writeLocal } from "@/shared/lib/storage/localStore";

const TIMELINE_ENGINES = ["custom", "virtual", "chat-list"] as const;
export type TimelineEngine = (typeof TIMELINE_ENGINES)[number];

const STORAGE_KEY = "qlo:scrollEngine";

const asEngine = (name: string | null) => TIMELINE_ENGINES.find((engine) => engine === name) ?? null;

/** What the address asks for ("?vengine=virtual") is kept for later visits. Also called once at the start, for that. */
export function readTimelineEngineOverride(): TimelineEngine | null {
  const asked = asEngine(new URLSearchParams(location.search).get("vengine"));
  if (asked) writeLocal(STORAGE_KEY, asked);
  return asked ?? asEngine(readLocal(STORAGE_KEY));
}

/** What the user chose wins over what the page prefers. */
export const resolveTimelineEngine = (preferred?: string | null): TimelineEngine =>
  readTimelineEngineOverride() ?? asEngine(preferred ?? null) ?? "custom";
