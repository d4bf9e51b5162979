/*
 * Joins the message selection store to what the user sees of it. While selection mode is on,
 * `SelectionControls` shows the bar, listens for Escape and runs copying and deletion. Forwarding
 * goes through the store instead: the bar asks it to open the dialog, and the layer renders that
 * dialog from the store's state. Copying, deleting and cancelling end in `exitSelection`.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { useLocation } from "react-router";
import { copiedText } from "@/features/message-selection/copiedText";
import { deleteMessages } from "@/features/message-selection/deleteMessages";
import { inOrder, useMessageSelectionStore } from "@/features/message-selection/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { copyTextToClipboard } from "@/shared/lib/platform/copyTextToClipboard";
import { useHasBeen } from "@/shared/lib/react/useHasBeen";
import { appToast } from "@/shared/lib/toast";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";
import { useIsPageCovered } from "@/shared/ui/pageCovers";
import { AppScreenLinkShareDialog } from "./AppScreenLinkShareDialog";
import { AppShareDialog } from "./AppShareDialog";
import ForwardDialog from "./ForwardDialog";
import { MarketCardShareDialog } from "./MarketCardShareDialog";
import { SelectionModeBar } from "./SelectionModeBar";

/**
 * Read once, outside React: the two actions are used as constants, so no component has to
 * subscribe to them and effects need not list them.
 */
const { exitSelection, openDialog } = useMessageSelectionStore.getState();

/** Once in each window: what is done with chosen messages, and the dialogs that send into chats. */
export default function SelectionLayer({ teamId }: { teamId: string }) {
  // The effect below does nothing when it runs; it returns `exitSelection` as its cleanup. So the
  // selection is dropped when the path or team changes, and when the layer unmounts.
  const { pathname } = useLocation();
  const isSelecting = useMessageSelectionStore((state) => state.isSelectionMode);
  const isForwarding = useHasBeen(useMessageSelectionStore((state) => state.isDialogOpen));
  // biome-ignore lint/correctness/useExhaustiveDependencies: chosen messages stay with their page
  useEffect(() => exitSelection, [pathname, teamId]);
  return (
    <>
      {isSelecting && <SelectionControls />}
      {isForwarding && <ForwardDialog teamId={teamId} />}
      <AppShareDialog teamId={teamId} />
      <MarketCardShareDialog teamId={teamId} />
      <AppScreenLinkShareDialog teamId={teamId} />
    </>
  );
}

function SelectionControls() {
  const { t } = useI18n();
  const selected = useMessageSelectionStore((state) => state.selectedSnapshots);
  const [isAsking, setIsAsking] = useState(false);
  const snapshots = inOrder(selected);
  const count = snapshots.length;
  const text = copiedText(snapshots);
  // `every` is true for an empty list, hence the check of `count`. One message without `remove`
  // among three is enough to leave out the delete button.
  const canDelete = count > 0 && snapshots.every(({ remove }) => remove);

  const isCovered = useIsPageCovered();
  // An effect event sees the latest `isCovered` and `isAsking`, though the listener is attached
  // only once.
  const leave = useEffectEvent((event: KeyboardEvent) => {
    // Escape is left alone while the confirmation is open or something covers the page: it should
    // close that first and keep the selection.
    if (event.key !== "Escape" || event.defaultPrevented || isCovered || isAsking) return;
    event.preventDefault();
    // The listener runs in the capture phase on the window, so stopping here keeps the key from
    // handlers further down the page.
    event.stopPropagation();
    exitSelection();
  });
  useEffect(() => {
    const onKey = (event: KeyboardEvent) => leave(event);
    // The `true` must be the same in both calls, or the listener would not be removed.
    window.addEventListener("keydown", onKey, true);
    return () => window.removeEventListener("keydown", onKey, true);
  }, []);

  const copy = async () => {
    // A failed copy shows no success and keeps the selection, so the user can try again.
    if (!(await copyTextToClipboard(text))) return;
    appToast.success(t("Скопировано"));
    exitSelection();
  };
  return (
    <>
      <SelectionModeBar
        count={count}
        onForward={() => openDialog()}
        onCancel={exitSelection}
        onCopy={text ? () => void copy() : undefined}
        onDelete={canDelete ? () => setIsAsking(true) : undefined}
      />
      <ConfirmDialog
        isOpen={isAsking}
        title={t("Удалить сообщения ({{count}})?", { count })}
        description={t("Сообщения будут удалены у всех участников. Действие необратимо.")}
        onConfirm={() => {
          setIsAsking(false);
          exitSelection();
          // `snapshots` is the list of this render, so leaving the selection first doesn't empty
          // what is deleted.
          void deleteMessages(snapshots);
        }}
        onCancel={() => setIsAsking(false)}
      />
    </>
  );
}
