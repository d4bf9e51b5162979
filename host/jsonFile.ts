import { readFileSync, writeFileSync } from "node:fs";

/** Null when there is none, or it is damaged: whoever reads it has defaults. */
export function readJson(file: string): unknown {
  try {
    return JSON.parse(readFileSync(file, "utf8"));
  } catch {
    return null;
  }
}

/** Gives the reason when it could not be written. */
export function writeJson(file: string, value: unknown): string | null {
  try {
    writeFileSync(file, JSON.stringify(value));
    return null;
  } catch (error) {
    return String(error);
  }
}
