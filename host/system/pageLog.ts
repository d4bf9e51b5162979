import { ipcMain } from "electron";
import { DESKTOP_CHANNELS } from "../../src/shared/lib/desktop/contract.ts";
import { isObject } from "../../src/shared/lib/wire/fields.ts";
import { host } from "../state.ts";

const RENDERER_LOG_TEXT_MAX = 64;
const RENDERER_LOG_DATA_MAX = 600;

/** What pages tell goes into the same file, marked as theirs. */
export function listenRendererLog(): void {
  ipcMain.on(DESKTOP_CHANNELS.log, (_event, entry: unknown) => {
    if (!isObject(entry)) return;
    const { scope, message, data } = entry;
    if (typeof scope !== "string" || typeof message !== "string") return;
    host.log(`renderer:${sanitizeLogText(scope)}`, sanitizeLogText(message), shortenData(data));
  });
}

/** An entry is one line, whoever writes it. */
const sanitizeLogText = (text: string): string =>
  // biome-ignore lint/suspicious/noControlCharactersInRegex: a line break would forge an entry
  text.slice(0, RENDERER_LOG_TEXT_MAX).replace(/[\u0000-\u001f\u007f]/g, " ");

function shortenData(data: unknown): unknown {
  if (data === undefined) return undefined;
  try {
    const text = JSON.stringify(data);
    return text.length > RENDERER_LOG_DATA_MAX ? { truncated: text.slice(0, RENDERER_LOG_DATA_MAX) } : data;
  } catch {
    return { unserializable: true };
  }
}
