import { useCallback, useEffect, useMemo } from "react";
import type { RelationEntry } from "@/features/relations/relationEntry";
import {
  type BroadcastRecipient,
  type BroadcastSelection,
  useBroadcastRecipientsStore,
} from "./broadcastStore";

type Id = string;

/** To which outside channels the next message goes as well. */
export interface BroadcastState {
  isBroadcastEnabled: boolean;
  broadcastRecipients: BroadcastRecipient[];
  toggleBroadcast: () => void;
  addBroadcastRecipient: (recipient: BroadcastRecipient) => void;
  removeBroadcastRecipient: (channelId: Id, channelThreadId: string) => void;
}

export function useBroadcastState({
  teamId,
  threadId,
  relations,
}: {
  teamId: string | null | undefined;
  threadId: Id;
  relations: readonly RelationEntry[] | undefined;
}): BroadcastState {
  const stored = useBroadcastRecipientsStore((state) => state.getSelection(teamId ?? "", threadId));
  const change = useCallback(
    (next: (now: BroadcastSelection) => BroadcastSelection) => {
      if (!teamId) return;
      const { getSelection, setSelection } = useBroadcastRecipientsStore.getState();
      const now = getSelection(teamId, threadId);
      const selection = next(now);
      if (selection !== now) setSelection(teamId, threadId, selection);
    },
    [teamId, threadId],
  );

  useEffect(() => {
    if (!relations) return;
    change((now) => {
      const recipients = now.recipients.filter((recipient) => isRelated(recipient, relations));
      return recipients.length === now.recipients.length ? now : { ...now, recipients };
    });
  }, [relations, change]);

  const actions = useMemo(
    () => ({
      toggleBroadcast: () => change((now) => ({ ...now, enabled: !now.enabled })),
      addBroadcastRecipient: (recipient: BroadcastRecipient) =>
        change((now) =>
          now.recipients.some((known) => isSame(known, recipient.channelId, recipient.channelThreadId))
            ? now
            : { ...now, recipients: [...now.recipients, recipient] },
        ),
      removeBroadcastRecipient: (channelId: Id, channelThreadId: string) =>
        change((now) => ({
          ...now,
          recipients: now.recipients.filter((known) => !isSame(known, channelId, channelThreadId)),
        })),
    }),
    [change],
  );

  return {
    isBroadcastEnabled: stored.enabled,
    broadcastRecipients: stored.recipients,
    ...actions,
  };
}

const isSame = (recipient: BroadcastRecipient, channelId: Id, threadId: Id) =>
  recipient.channelId === channelId && recipient.channelThreadId === threadId;

const isRelated = (recipient: BroadcastRecipient, relations: readonly RelationEntry[]) =>
  relations.some(({ id, channel }) => channel && isSame(recipient, channel.id, id));
