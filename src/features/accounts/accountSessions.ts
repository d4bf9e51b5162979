import { type DBSchema, type IDBPDatabase, openDB } from "idb";
import { withTimeout } from "@/shared/lib/async/abort";
import { asFilledText, asNumber, asRecord } from "@/shared/lib/wire/fields";

/** The tokens of a saved account that is not the active one. */
export interface AccountSession {
  refresh: string;
  access: string | null;
  accessExpiresAt: number | null;
}

const LIMIT_MS = 10_000;

interface AccountsDatabase extends DBSchema {
  sessions: { key: string; value: AccountSession & { id: string } };
}

export async function saveAccountSession(id: string, session: AccountSession): Promise<void> {
  await withDatabase((database) => database.put("sessions", { id, ...session }));
}

export async function readAccountSession(id: string): Promise<AccountSession | null> {
  const row = asRecord(await withDatabase((database) => database.get("sessions", id)));
  const refresh = asFilledText(row?.refresh);
  if (!refresh) return null;
  return { refresh, access: asFilledText(row?.access), accessExpiresAt: asNumber(row?.accessExpiresAt) };
}

export async function deleteAccountSession(id: string): Promise<void> {
  await withDatabase((database) => database.delete("sessions", id));
}

/** A database that hangs must not leave the user on the screen of an account switch. */
function withDatabase<T>(use: (database: IDBPDatabase<AccountsDatabase>) => Promise<T>): Promise<T> {
  const work = async () => {
    const database = await openDB<AccountsDatabase>("QLOAccountsDB", 1, {
      upgrade(created) {
        if (!created.objectStoreNames.contains("sessions"))
          created.createObjectStore("sessions", { keyPath: "id" });
      },
    });
    try {
      return await use(database);
    } finally {
      database.close();
    }
  };
  return withTimeout(work(), LIMIT_MS, () => new Error("IndexedDB timed out"));
}
