import type { CountedDialog } from "@/entities/bridges/dialogCounts";
import type { BridgeDialog } from "@/entities/bridges/records";
import { translate } from "@/shared/lib/i18n/translate";

export const INBOX = "INBOX";

const LABELS: Partial<Record<string, string>> = {
  [INBOX]: "Входящие",
  SENT: "Отправленные",
  DRAFTS: "Черновики",
  ARCHIVE: "Архив",
  TRASH: "Корзина",
};
const KNOWN = Object.keys(LABELS);

/** Folders that the mailbox's owner has made himself go by the names that he gave them. */
export function mailFolderOf({ mail }: BridgeDialog): string {
  const folder = mail?.folder ?? INBOX;
  const name = folder.toUpperCase();
  return name in LABELS ? name : folder;
}

export const mailFolderLabel = (folder: string) => translate(LABELS[folder] ?? folder);

export interface MailFolderTab {
  folder: string;
  /** Of dialogs. */
  count: number;
  /** Of messages. */
  unread: number;
}

/** The inbox always, of the others those that hold something. */
export function countMailFolders(dialogs: readonly CountedDialog[]): MailFolderTab[] {
  const tabs = new Map<string, MailFolderTab>(
    KNOWN.map((folder) => [folder, { folder, count: 0, unread: 0 }]),
  );
  for (const dialog of dialogs) {
    const folder = mailFolderOf(dialog);
    const { count, unread } = tabs.get(folder) ?? { count: 0, unread: 0 };
    tabs.set(folder, { folder, count: count + 1, unread: unread + dialog.unread });
  }
  const own = [...tabs.values()].slice(KNOWN.length).sort((a, b) => a.folder.localeCompare(b.folder));
  return [...tabs.values()]
    .slice(0, KNOWN.length)
    .filter(({ folder, count }) => folder === INBOX || count > 0)
    .concat(own);
}
