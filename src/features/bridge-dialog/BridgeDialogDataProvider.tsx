import { type ReactNode, useMemo } from "react";
import { getThreadAttachment, getThreadAttachmentUrl } from "@/entities/attachments/api";
import { type AttachmentSource, AttachmentSourceProvider } from "@/entities/attachments/sourceOverride";
import { useMarkBridgeDialogRead } from "@/entities/bridges/mutations";
import { useBridge } from "@/entities/bridges/queries";
import { useBridgePeerRead } from "@/entities/bridges/stores";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { bridgeDialogPermissions } from "@/entities/threads/permissions";
import { useThreadDetailsQuery } from "@/entities/threads/queries";
import { useThreadDetailsTopic } from "@/entities/threads/realtime";
import { useThreadResourceTabs } from "@/features/conversation/sharedContent";
import { type Ability, type ThreadData, ThreadDataScope } from "@/features/conversation/threadData";
import { toThreadSummary } from "@/features/conversation/threadSummary";
import { useShownMessages } from "@/features/conversation/useShownMessages";
import {
  type ThreadMessagesResult,
  useThreadMessagesQuery,
} from "@/features/conversation/useThreadMessagesQuery";
import type { MarkMessagesRead } from "@/features/thread-messages/markMessagesRead";
import { outsideDialogKey, registerBridgeDialogThread } from "@/shared/lib/addresses/bridgeDialogs";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { useSame } from "@/shared/lib/react/useSame";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import { outsideDialogOf } from "./outsideAdapter";
import { usePressButton } from "./usePressButton";
import { useWork } from "./useWork";

interface BridgeDialogProps {
  bridgeId: string;
  dialogId: string;
  /** The thread that mirrors the dialog; null: it isn't linked. */
  threadId: string | null;
  title: string;
  unreadCount: number | null;
  /** The viewer leads the bridge. */
  canManage: boolean;
  children: ReactNode;
}

/** Loads a dialog with somebody outside for everything below, as a conversation like the others. */
export function BridgeDialogDataProvider({ threadId, ...dialog }: BridgeDialogProps) {
  return threadId === null ? <OutsideDialog {...dialog} /> : <LinkedDialog {...dialog} threadId={threadId} />;
}

type DialogProps = Omit<BridgeDialogProps, "threadId">;

/** Whoever is outside knows nobody here, and would read the mention as code. */
const LINKED_LACKS: Ability[] = ["mentions", "serverDraft", "typing"];
const OUTSIDE_LACKS: Ability[] = [...LINKED_LACKS, "stickers", "recordings"];
/** The service lets nobody else change what went out. */
const OUTSIDE_LACKS_OF_OTHERS: Ability[] = [...OUTSIDE_LACKS, "editing", "deleting"];

/** Some messengers know no replies to a part of a message. */
function useLacks(bridgeId: string, lacking: Ability[]): ThreadData["lacks"] {
  const hasQuotes = useBridge(bridgeId).data?.capabilities?.includes("REPLIES");
  return useMemo(() => new Set(hasQuotes ? lacking : [...lacking, "quotes"]), [hasQuotes, lacking]);
}

function LinkedDialog({ threadId, children, ...dialog }: DialogProps & { threadId: string }) {
  const { bridgeId, dialogId, title, unreadCount, canManage } = dialog;
  // The thread's paths lead through the bridge.
  registerBridgeDialogThread(threadId, bridgeId);
  const teamId = useActiveWorkspaceId() ?? "";
  const place = usePlace(teamId, threadId);
  const { resource } = place;
  const { data: details = null, error, isLoading, refetch } = useThreadDetailsQuery(teamId, threadId, place);
  useThreadDetailsTopic({ ...place, token: useTeamTokenQuery(teamId).data });
  const query = useThreadMessagesQuery(teamId, threadId, {
    resource,
    readOutboxMaxId: details?.bridgeDialog?.readOutboxMaxId ?? null,
  });
  const content = useThreadResourceTabs({
    teamId,
    threadId,
    details,
    resource,
    isReady: false,
    canViewDocuments: false,
  });
  const source = useMemo<AttachmentSource>(
    () => ({
      scope: "bridge-dialog",
      fetchBlob: (id, options) => getThreadAttachment(teamId, threadId, id, { ...options, resource }),
      fetchUrl: (id, options) => getThreadAttachmentUrl(teamId, threadId, id, { ...options, resource }),
    }),
    [teamId, threadId, resource],
  );
  const reload = useStableCallback(() => void refetch());
  const summary = useMemo(() => toThreadSummary(place, details), [place, details]);
  const pressButton = usePressButton(dialog);
  const { messages, work, sendMessage } = useWork({
    ...dialog,
    threadId,
    act: query.act,
    messages: useMessages(query),
  });

  const data = useSame<ThreadData>({
    place,
    about: useSame({
      ...summary,
      name: details?.title || title,
      callThreadId: null,
      unreadCount,
      outside: useSame({ bridgeId, dialogId }),
      details,
      isLoading,
      error,
      reload,
      isGuest: false,
      isDenied: false,
    }),
    permissions: usePermissions(canManage),
    lacks: useLacks(bridgeId, LINKED_LACKS),
    messages,
    act: useSame({ ...query.act, sendMessage, pressButton }),
    content,
    work,
  });
  return (
    <AttachmentSourceProvider value={source}>
      <ThreadDataScope value={data}>{children}</ThreadDataScope>
    </AttachmentSourceProvider>
  );
}

const doNothing = () => {};

function OutsideDialog({ children, ...dialog }: DialogProps) {
  const { bridgeId, dialogId, title, unreadCount, canManage } = dialog;
  const teamId = useActiveWorkspaceId() ?? "";
  const threadId = outsideDialogKey(bridgeId, dialogId);
  const place = usePlace(teamId, threadId);
  const { adapter, files } = outsideDialogOf(teamId, bridgeId, dialogId);
  const query = useThreadMessagesQuery(teamId, threadId, {
    adapter,
    resource: place.resource,
    readOutboxMaxId: useBridgePeerRead(bridgeId, dialogId)?.messageId ?? null,
  });
  const { mutate: tellRead } = useMarkBridgeDialogRead();
  const markMessagesRead = useStableCallback(async (...read: Parameters<MarkMessagesRead>) => {
    const messageId = read[0].at(-1);
    if (messageId && document.visibilityState === "visible") {
      tellRead({ bridgeId, dialogId, messageId });
    }
    return query.act.markMessagesRead(...read);
  });
  const pressButton = usePressButton(dialog);
  const { messages, work, sendMessage } = useWork({
    ...dialog,
    threadId,
    act: query.act,
    messages: useMessages(query),
  });
  const { loadError } = query.messages;

  const data = useSame<ThreadData>({
    place,
    about: useSame({
      id: threadId,
      teamId,
      resource: place.resource,
      name: title,
      callThreadId: null,
      unreadCount,
      outside: useSame({ bridgeId, dialogId }),
      details: null,
      isLoading: false,
      // Nothing else tells that the dialog is gone.
      error: isAccessLostError(loadError) ? loadError : null,
      reload: doNothing,
      isGuest: false,
      isDenied: false,
    }),
    permissions: usePermissions(canManage),
    lacks: useLacks(bridgeId, canManage ? OUTSIDE_LACKS : OUTSIDE_LACKS_OF_OTHERS),
    messages,
    act: useSame({ ...query.act, sendMessage, markMessagesRead, pressButton }),
    work,
  });
  return (
    <AttachmentSourceProvider value={files}>
      <ThreadDataScope value={data}>{children}</ThreadDataScope>
    </AttachmentSourceProvider>
  );
}

const usePlace = (teamId: string, threadId: string) =>
  useSame({ teamId, threadId, streamId: null, resource: "bridge_dialog" } as const);

const usePermissions = (canManage: boolean) => useMemo(() => bridgeDialogPermissions(canManage), [canManage]);

function useMessages({ rows, messages }: ThreadMessagesResult): ThreadData["messages"] {
  const list = useShownMessages(rows, messages.viewerId);
  return useSame({ ...messages, list });
}
