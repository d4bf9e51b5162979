import { toThreadId } from "@/shared/lib/wire/ids";

export const contactCache = {
  keys: {
    ofThread: (teamId: string, threadId: string, idsLabel: string) =>
      ["thread-contacts", teamId, toThreadId(threadId), idsLabel] as const,
  },
};
