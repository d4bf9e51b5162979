import { create } from "zustand";
import { persist } from "zustand/middleware";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { readLocalJson, removeLocal, writeLocalJson } from "@/shared/lib/storage/localStore";
import { asRecord, asText, parseList } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

interface ReportedMessages {
  /** The newest last. */
  reportedByAccount: Record<string, string[]>;
  /** Shown again until the page is reloaded. */
  revealed: ReadonlySet<string>;
}

const MAX_REPORTED = 500;
const NONE_REPORTED: readonly string[] = [];
const NOTHING_REVEALED: ReadonlySet<string> = new Set();

const useReportedMessages = create<ReportedMessages>()(
  persist((): ReportedMessages => ({ reportedByAccount: {}, revealed: NOTHING_REVEALED }), {
    name: "qlo.hidden-reported.v1",
    partialize: ({ reportedByAccount }) => ({ reportedByAccount }),
    storage: {
      getItem(key) {
        const stored = asRecord(asRecord(asRecord(readLocalJson(key))?.state)?.reportedByAccount) ?? {};
        const accounts = Object.entries(stored).map(([account, ids]) => [account, parseList(ids, asText)]);
        return { state: { reportedByAccount: Object.fromEntries(accounts) } };
      },
      setItem: writeLocalJson,
      removeItem: removeLocal,
    },
  }),
);

registerResetStep(() => useReportedMessages.setState({ revealed: NOTHING_REVEALED }));

/** What the viewer complained about is hidden from him. */
export function markMessageReported(viewerUuid: string, messageId: string): void {
  const account = normalizeWireId(viewerUuid);
  const id = normalizeWireId(messageId);
  if (!account || !id) return;
  // Another tab may have written meanwhile.
  void useReportedMessages.persist.rehydrate();
  useReportedMessages.setState(({ reportedByAccount, revealed }) => {
    const others = (reportedByAccount[account] ?? []).filter((other) => other !== id);
    return {
      reportedByAccount: { ...reportedByAccount, [account]: [...others, id].slice(-MAX_REPORTED) },
      revealed: new Set([...revealed].filter((other) => other !== id)),
    };
  });
}

export function revealMessage(messageId: string): void {
  const id = normalizeWireId(messageId);
  if (id) useReportedMessages.setState(({ revealed }) => ({ revealed: new Set(revealed).add(id) }));
}

export function isMessageReported(viewerUuid: string | null, messageId: string): boolean {
  const account = normalizeWireId(viewerUuid);
  const id = normalizeWireId(messageId) ?? "";
  const { reportedByAccount } = useReportedMessages.getState();
  return account !== null && (reportedByAccount[account]?.includes(id) ?? false);
}

/** What the viewer complained about. */
export function useReportedIds(): readonly string[] {
  const account = normalizeWireId(useViewerUuid());
  return useReportedMessages(({ reportedByAccount }) => reportedByAccount[account ?? ""] ?? NONE_REPORTED);
}

export const useRevealedIds = (): ReadonlySet<string> => useReportedMessages(({ revealed }) => revealed);
