import { appendFileSync, mkdirSync, renameSync, rmSync, statSync } from "node:fs";
import { join } from "node:path";

export type HostLog = (scope: string, message: string, data?: unknown) => void;

const LOG_APP_FOLDER = "Quillo";
const DEFAULT_MAX_BYTES = 1024 * 1024;

interface LogPlace {
  platform: NodeJS.Platform;
  home: string;
  userData: string;
}

export function resolveLogsDir({ platform, home, userData }: LogPlace): string {
  return platform === "darwin" ? join(home, "Library", "Logs", LOG_APP_FOLDER) : join(userData, "logs");
}

/** Local time with its distance from UTC: "2026-09-11T19:00:12.988+03:00". */
export function formatLogTimestamp(moment: Date): string {
  const pad = (value: number, length = 2) => String(value).padStart(length, "0");
  const date = [moment.getFullYear(), pad(moment.getMonth() + 1), pad(moment.getDate())].join("-");
  const time = [moment.getHours(), moment.getMinutes(), moment.getSeconds()]
    .map((part) => pad(part))
    .join(":");
  const east = -moment.getTimezoneOffset();
  const offset = `${pad(Math.floor(Math.abs(east) / 60))}:${pad(Math.abs(east) % 60)}`;
  return `${date}T${time}.${pad(moment.getMilliseconds(), 3)}${east < 0 ? "-" : "+"}${offset}`;
}

interface FileLoggerOptions {
  dir: string;
  name: string;
  maxBytes?: number;
  /** Hears every line, also one that could not be written. */
  mirror?: (line: string) => void;
}

/** One line for each entry. When the file is full it becomes the previous one, and a new one begins. */
export function createFileLogger({ dir, name, maxBytes = DEFAULT_MAX_BYTES, mirror }: FileLoggerOptions) {
  const file = join(dir, `${name}.log`);
  const rotatedFile = join(dir, `${name}.1.log`);
  let size: number | null = null;

  function rotateIfFull(): number {
    const known = size ?? statSync(file, { throwIfNoEntry: false })?.size ?? 0;
    if (known < maxBytes) return known;
    rmSync(rotatedFile, { force: true });
    renameSync(file, rotatedFile);
    return 0;
  }

  const log: HostLog = (scope, message, data) => {
    const details = data === undefined ? "" : ` ${toJson(data)}`;
    const line = `${formatLogTimestamp(new Date())} ${scope} ${message}${details}`;
    try {
      mkdirSync(dir, { recursive: true });
      size = rotateIfFull();
      appendFileSync(file, `${line}\n`);
      size += Buffer.byteLength(line) + 1;
    } catch {
      // Whoever logs has better things to do than to care for a full disk.
    }
    mirror?.(line);
  };
  return { log, file };
}

function toJson(data: unknown): string {
  const unserializable = JSON.stringify("[unserializable]");
  try {
    return JSON.stringify(data) ?? unserializable;
  } catch {
    return unserializable;
  }
}
