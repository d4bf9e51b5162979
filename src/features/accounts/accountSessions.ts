/*
 * Keeps the tokens and waiting drafts of saved accounts in IndexedDB, one row for each account id.
 * A row is read field by field through parsers, so malformed data isn't passed on as it stands.
 */
import type { DBSchema } from "idb";
import { defineDatabase } from "@/shared/lib/storage/database";
import { asFilledText, asNumber, asRecord } from "@/shared/lib/wire/fields";
import { parseWaitingDrafts, type WaitingDrafts } from "./waitingDrafts";

/** The tokens of a saved account that is not the active one, and what was being written there. */
export interface AccountSession {
  refresh: string;
  access: string | null;
  accessExpiresAt: number | null;
  drafts: WaitingDrafts;
}

interface AccountsDatabase extends DBSchema {
  sessions: { key: string; value: AccountSession & { id: string } };
}

const withDatabase = defineDatabase<AccountsDatabase>("QLOAccountsDB", { store: "sessions", keyPath: "id" });

export async function saveAccountSession(id: string, session: AccountSession): Promise<void> {
  // Replaces an earlier row of the same id.
  await withDatabase((database) => database.put("sessions", { id, ...session }));
}

export async function readAccountSession(id: string): Promise<AccountSession | null> {
  const row = asRecord(await withDatabase((database) => database.get("sessions", id)));
  const refresh = asFilledText(row?.refresh);
  // Without a refresh token the session couldn't be renewed, so the row counts as absent;
  // `switchAccount` then removes the account from the saved ones.
  if (!refresh) return null;
  return {
    refresh,
    access: asFilledText(row?.access),
    accessExpiresAt: asNumber(row?.accessExpiresAt),
    drafts: parseWaitingDrafts(row?.drafts),
  };
}

export async function deleteAccountSession(id: string): Promise<void> {
  await withDatabase((database) => database.delete("sessions", id));
}
