import { useSyncExternalStore } from "react";
import { isJurisdiction, type Jurisdiction } from "@/shared/config/jurisdictionStorage";
import { onLocalChangedElsewhere, readLocal, writeLocal } from "@/shared/lib/storage/localStore";
import { asFilledText, asRecord, asText, parseList } from "@/shared/lib/wire/fields";
import { parseJson } from "@/shared/lib/wire/parseJson";
import { deleteAccountSession } from "./accountSessions";

export interface SavedAccount {
  /** The user's id. */
  id: string;
  /** Empty until the profile was loaded once. */
  name: string;
  avatarUrl: string | null;
  jurisdiction: Jurisdiction | null;
}

interface SavedAccountsState {
  /** In the order in which they were added. */
  accounts: SavedAccount[];
  /** The account whose tokens are installed. */
  activeId: string | null;
  /** Offered on the sign-in page while another account is being added. */
  pendingReturn: string | null;
}

const STORAGE_KEY = "qlo.accounts.v1";
const EMPTY: SavedAccountsState = { accounts: [], activeId: null, pendingReturn: null };

let known: { text: string | null; state: SavedAccountsState } = { text: null, state: EMPTY };
const listeners = new Set<() => void>();

export function readSavedAccounts(): SavedAccountsState {
  const text = readLocal(STORAGE_KEY);
  if (text !== known.text) known = { text, state: parseState(text) };
  return known.state;
}

function parseState(text: string | null): SavedAccountsState {
  const record = asRecord(parseJson(text));
  return {
    accounts: parseList(record?.accounts, parseAccount),
    activeId: asFilledText(record?.activeId),
    pendingReturn: asFilledText(record?.pendingReturn),
  };
}

function parseAccount(value: unknown): SavedAccount | null {
  const record = asRecord(value);
  const id = asFilledText(record?.id);
  if (!id) return null;
  return {
    id,
    name: asText(record?.name) ?? "",
    avatarUrl: asFilledText(record?.avatarUrl),
    jurisdiction: isJurisdiction(record?.jurisdiction) ? record.jurisdiction : null,
  };
}

function write(change: Partial<SavedAccountsState>): void {
  writeLocal(STORAGE_KEY, JSON.stringify({ ...readSavedAccounts(), ...change }));
  for (const listener of [...listeners]) listener();
}

function subscribeSavedAccounts(listener: () => void): () => void {
  listeners.add(listener);
  const stopFollowing = onLocalChangedElsewhere(STORAGE_KEY, listener);
  return () => {
    listeners.delete(listener);
    stopFollowing();
  };
}

export const useSavedAccounts = (): SavedAccountsState =>
  useSyncExternalStore(subscribeSavedAccounts, readSavedAccounts);

/** Adds the account, or completes what is known of it. Only a null avatar that was given takes one away. */
export function upsertSavedAccount({
  id,
  name,
  avatarUrl,
  jurisdiction,
}: Pick<SavedAccount, "id"> & Partial<SavedAccount>): void {
  const { accounts } = readSavedAccounts();
  const old = accounts.find((account) => account.id === id);
  const next: SavedAccount = {
    id,
    name: name || old?.name || "",
    avatarUrl: avatarUrl === undefined ? (old?.avatarUrl ?? null) : avatarUrl,
    jurisdiction: jurisdiction ?? old?.jurisdiction ?? null,
  };
  write({
    accounts: old ? accounts.map((account) => (account === old ? next : account)) : [...accounts, next],
  });
}

export const setActiveAccount = (activeId: string | null): void => write({ activeId });

export const setPendingReturn = (pendingReturn: string | null): void => write({ pendingReturn });

export async function removeSavedAccount(id: string): Promise<void> {
  const { accounts, activeId, pendingReturn } = readSavedAccounts();
  write({
    accounts: accounts.filter((account) => account.id !== id),
    activeId: activeId === id ? null : activeId,
    pendingReturn: pendingReturn === id ? null : pendingReturn,
  });
  // Without its entry in the list nobody finds the session any more.
  await deleteAccountSession(id).catch(() => {});
}

export async function forgetActiveSavedAccount(): Promise<void> {
  const { activeId } = readSavedAccounts();
  if (activeId) await removeSavedAccount(activeId);
}
