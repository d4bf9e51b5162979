import type { LoginItemRequest } from "../../src/shared/lib/desktop/contract.ts";
import { isObject } from "../../src/shared/lib/wire/fields.ts";

/** Starts the application without its window. */
const HIDDEN_FLAG = "--hidden";

export const shouldStartHidden = (commandLine: readonly string[]) => commandLine.includes(HIDDEN_FLAG);

/** Windows finds the entry again only by the same arguments. */
export const loginItemQueryFor = (platform: NodeJS.Platform) =>
  platform === "win32" ? { args: [HIDDEN_FLAG] } : {};

export const loginItemSettingsFor = ({
  platform,
  enabled,
}: {
  platform: NodeJS.Platform;
  enabled: boolean;
}) => ({
  openAtLogin: enabled,
  ...loginItemQueryFor(platform),
});

export function parseLoginItemRequest(value: unknown): LoginItemRequest | null {
  if (!isObject(value)) return null;
  const { op, enabled } = value;
  if (op === "get") return { op };
  return op === "set" && typeof enabled === "boolean" ? { op, enabled } : null;
}
