import { listLocalKeys, readLocalJson, removeLocal, writeLocalJson } from "@/shared/lib/storage/localStore";
import { asNumber } from "@/shared/lib/wire/fields";
import { flag, kind, number, oneOf, type Parsed, record } from "@/shared/lib/wire/record";

const minute = kind((value) => {
  const sent = asNumber(value);
  return sent !== null && sent >= 0 && sent < 24 * 60 ? sent : null;
});

/** When the user wants to hear nothing. It is kept, but nothing asks for it yet. */
export type DndSettings = Parsed<typeof parseDndSettings>;
const parseDndSettings = record({
  enabled: flag("enabled").or(false),
  mode: oneOf("schedule", "until")("mode").or("schedule"),
  /** Minutes of the day. */
  fromMinutes: minute("fromMinutes").optional,
  toMinutes: minute("toMinutes").optional,
  weekdaysOnly: flag("weekdaysOnly").optional,
  /** Epoch ms. */
  untilTimestamp: number("untilTimestamp").optional,
});

const KEY_START = "qlo:dnd:";

export const dndSettingsStore = {
  read: (id: string): DndSettings =>
    parseDndSettings(readLocalJson(KEY_START + id)) ?? { enabled: false, mode: "schedule" },
  write(id: string, settings: DndSettings): void {
    writeLocalJson(KEY_START + id, settings);
  },
  /** Without an id everybody's. */
  clear(id?: string): void {
    for (const key of id === undefined ? listLocalKeys(KEY_START) : [KEY_START + id]) removeLocal(key);
  },
};
