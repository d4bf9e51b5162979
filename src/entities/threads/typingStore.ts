import { create } from "zustand";
import type { translate } from "@/shared/lib/i18n/translate";

export interface TypingEntry {
  user_id: string;
  user_name: string;
}

interface TypingState {
  byThread: Readonly<Record<string, TypingEntry[]>>;
  /** In the order in which they began. */
  setTyping(threadId: string, users: TypingEntry[]): void;
  clearTyping(threadId: string): void;
}

const NOBODY: TypingEntry[] = [];

export const useTypingStore = create<TypingState>()((set, get) => ({
  byThread: {},
  setTyping(threadId, users) {
    if (users.length === 0) get().clearTyping(threadId);
    else if (!isSame(users, get().byThread[threadId])) {
      set(({ byThread }) => ({ byThread: { ...byThread, [threadId]: users } }));
    }
  },
  clearTyping(threadId) {
    const { [threadId]: users, ...byThread } = get().byThread;
    if (users) set({ byThread });
  },
}));

export function useThreadTypingUsers(threadId: string | null | undefined): TypingEntry[] {
  return useTypingStore(({ byThread }) => byThread[threadId ?? ""] ?? NOBODY);
}

function isSame(users: TypingEntry[], known: TypingEntry[] = NOBODY): boolean {
  return (
    users.length === known.length &&
    users.every(
      ({ user_id, user_name }, index) =>
        known[index]?.user_id === user_id && known[index].user_name === user_name,
    )
  );
}

type Translate = typeof translate;

const nameOf = ({ user_name }: TypingEntry, t: Translate) => user_name.trim() || t("Кто-то");

export function typingText(users: readonly TypingEntry[], t: Translate): string | null {
  const [first, second, third] = users.map((user) => nameOf(user, t));
  if (!first) return null;
  if (!second) return t("{{name}} печатает", { name: first });
  if (!third) return t("{{first}} и {{second}} печатают", { first, second });
  if (users.length === 3) return t("{{first}}, {{second}} и {{third}} печатают", { first, second, third });
  return t("{{first}}, {{second}} и ещё {{count}} печатают", { first, second, count: users.length - 2 });
}

/** Above the dots, where there is little room: "Анна, Борис, Вера +2". */
export function typingNamesLine(users: readonly TypingEntry[], t: Translate): string | null {
  if (users.length === 0) return null;
  const names = users
    .slice(0, 3)
    .map((user) => nameOf(user, t))
    .join(", ");
  return users.length > 3 ? `${names} +${users.length - 3}` : names;
}
