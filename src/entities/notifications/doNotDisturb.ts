import { listLocalKeys, readLocalJson, removeLocal, writeLocalJson } from "@/shared/lib/storage/localStore";
import { asNumber, asRecord, withoutAbsent } from "@/shared/lib/wire/fields";

/** When the user wants to hear nothing. It is kept, but nothing asks for it yet. */
export interface DndSettings {
  enabled: boolean;
  mode: "schedule" | "until";
  /** Minutes of the day. */
  fromMinutes?: number;
  toMinutes?: number;
  weekdaysOnly?: boolean;
  /** Epoch ms. */
  untilTimestamp?: number;
}

const KEY_START = "qlo:dnd:";

export const dndSettingsStore = {
  read(id: string): DndSettings {
    const stored = asRecord(readLocalJson(KEY_START + id));
    return withoutAbsent({
      enabled: stored?.enabled === true,
      mode: stored?.mode === "until" ? "until" : "schedule",
      fromMinutes: readMinute(stored?.fromMinutes),
      toMinutes: readMinute(stored?.toMinutes),
      weekdaysOnly: typeof stored?.weekdaysOnly === "boolean" ? stored.weekdaysOnly : undefined,
      untilTimestamp: asNumber(stored?.untilTimestamp) ?? undefined,
    });
  },
  write(id: string, settings: DndSettings): void {
    writeLocalJson(KEY_START + id, settings);
  },
  /** Without an id everybody's. */
  clear(id?: string): void {
    for (const key of id === undefined ? listLocalKeys(KEY_START) : [KEY_START + id]) removeLocal(key);
  },
};

function readMinute(value: unknown): number | undefined {
  const minute = asNumber(value);
  return minute !== null && minute >= 0 && minute < 24 * 60 ? minute : undefined;
}
