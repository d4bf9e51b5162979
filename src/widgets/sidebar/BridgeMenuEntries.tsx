/*
 * Supplies the context menu entries for bridges and their dialogs in the sidebar. A sidebar item
 * carries ids and an unread count; what else an entry needs, such as the mute, the role or the
 * last message, is looked up in queries, and the entry stays away or disabled until it is there.
 * Marking as read, muting and removal from the list run as mutations from here. Leaving and
 * deleting a bridge are only requested, through stores.
 */
import { BellRing, CheckCheck, Info, Link, ListX, LogOut, Trash2 } from "lucide-react";
import { useNavigate } from "react-router";
import { useMarkBridgeDialogRead, useMarkBridgeRead } from "@/entities/bridges/mutations";
import { useBridge, useBridgeDialogs, useIsBuilderBridge } from "@/entities/bridges/queries";
import { hasMemberOperations } from "@/entities/bridges/records";
import { canLeaveBridge } from "@/entities/bridges/roles";
import {
  useBridgePanelStore,
  useDeleteBridgeRequestStore,
  useLeaveBridgeRequestStore,
} from "@/entities/bridges/stores";
import { isMutedNow } from "@/entities/team-overview/conversationState";
import { useTeamOverview } from "@/entities/team-overview/queries";
import { findRow } from "@/entities/team-overview/rows";
import { MuteSubmenu } from "@/features/conversation-actions/MuteSubmenu";
import { useBridgeMute } from "@/features/conversation-actions/useBridgeMute";
import { useRemoveBridgeDialogFromList } from "@/features/folders/useRemoveBridgeDialogFromList";
import type { SidebarItem } from "@/features/sidebar-items/items";
import { getPublicOrigin } from "@/shared/config/publicOrigin";
import { copyWithToast } from "@/shared/lib/copyWithToast";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { bridgeDialogPath, bridgePath } from "@/shared/lib/routes/paths";
import { workspaceRouteParams } from "@/shared/lib/routes/workspaceRouteParams";
import { appToast } from "@/shared/lib/toast";
import { ContextMenuItem, ContextMenuSeparator } from "@/shared/ui/ContextMenu";

interface ItemProps {
  teamId: string;
  item: SidebarItem;
}

/**
 * onRead must return the promise of the work, as the error toast hangs on its rejection. The
 * separator belongs to the entry, so that both vanish together when nothing is unread.
 */
function ReadAll({ onRead, errorText }: { onRead(): Promise<unknown>; errorText: string }) {
  const { t } = useI18n();
  return (
    <>
      <ContextMenuItem onClick={() => void onRead().catch(() => appToast.error(errorText))}>
        <CheckCheck aria-hidden />
        {t("Прочитать всё")}
      </ContextMenuItem>
      <ContextMenuSeparator />
    </>
  );
}

/**
 * The origin and the path are joined as they are, so the path has to bring its own leading slash.
 * The public origin is used instead of the address the page runs at.
 */
function CopyLink({ path }: { path: string }) {
  const { t } = useI18n();
  return (
    <ContextMenuItem onClick={() => void copyWithToast(getPublicOrigin() + path, t("Ссылка скопирована"))}>
      <Link aria-hidden />
      {t("Копировать ссылку")}
    </ContextMenuItem>
  );
}

// --- a bridge ---

export function BridgeStateEntries({ teamId, item, onClose }: ItemProps & { onClose(): void }) {
  const { t } = useI18n();
  const { mutateAsync: markRead } = useMarkBridgeRead();
  const { mutate: mute } = useBridgeMute(item.id);
  // Undefined means that the overview isn't loaded or has no such row, and the sound entries are
  // left out. Null passes the check below, so a bridge without a mute still gets the submenu.
  const mutedUntil = findRow(useTeamOverview(teamId).data?.bridges, item.id)?.mutedUntil;
  return (
    <>
      {item.unreadCount > 0 && (
        <ReadAll onRead={() => markRead(item.id)} errorText={t("Не удалось отметить мост прочитанным")} />
      )}
      {mutedUntil !== undefined && (
        <>
          {isMutedNow({ mutedUntil }) ? (
            <ContextMenuItem onClick={() => mute(null)}>
              <BellRing aria-hidden />
              {t("Включить звук")}
            </ContextMenuItem>
          ) : (
            <MuteSubmenu mutedUntil={mutedUntil} onMute={mute} onClose={onClose} />
          )}
          <ContextMenuSeparator />
        </>
      )}
    </>
  );
}

export function BridgeEntries({ teamId, item: { id: bridgeId, title } }: ItemProps) {
  const { t } = useI18n();
  const navigate = useNavigate();
  // The bridge isn't requested for a builder one. Its role is null then, which rules out deleting.
  const isBuilder = useIsBuilderBridge(bridgeId);
  const { data: bridge } = useBridge(bridgeId, { enabled: !isBuilder });
  const role = isBuilder ? null : bridge?.role;
  // Undefined until the bridge has loaded, so a menu opened early has no entry for leaving and
  // gains it later.
  const canLeave = bridge && hasMemberOperations(bridge) && canLeaveBridge(role);
  const canDelete = role === "ADMIN" || role === "OWNER";
  // What either store gets. The title goes along with the ids, and the click itself neither leaves
  // nor deletes anything.
  const request = { teamId, bridgeId, title };
  const openAttributes = () => {
    // The panel is opened in the store first, and the route changes only if another bridge or none
    // is shown. Someone reading a dialog of this very bridge therefore stays in it. The path is
    // read at the click, not at the render.
    useBridgePanelStore.getState().open(bridgeId);
    // The attributes stand beside the bridge's dialogs.
    if (workspaceRouteParams(location.pathname).bridgeId !== bridgeId) void navigate(bridgePath(bridgeId));
  };
  return (
    <>
      <ContextMenuItem onClick={openAttributes}>
        <Info aria-hidden />
        {t("Атрибуты моста")}
      </ContextMenuItem>
      <CopyLink path={bridgePath(bridgeId)} />
      {(canLeave || canDelete) && <ContextMenuSeparator />}
      {canLeave && (
        <ContextMenuItem
          variant="destructive"
          onClick={() => useLeaveBridgeRequestStore.getState().request(request)}
        >
          <LogOut aria-hidden />
          {t("Выйти из моста")}
        </ContextMenuItem>
      )}
      {canDelete && (
        <ContextMenuItem
          variant="destructive"
          onClick={() => useDeleteBridgeRequestStore.getState().request(request)}
        >
          <Trash2 aria-hidden />
          {t("Удалить мост")}
        </ContextMenuItem>
      )}
    </>
  );
}

// --- a dialog ---

export function BridgeDialogReadEntry({ item }: Pick<ItemProps, "item">) {
  const { t } = useI18n();
  const { bridgeId, externalThreadId: dialogId, unreadCount } = item;
  // The dialogs are requested only when something is unread, since the entry is hidden otherwise
  // and the last message's id isn't needed.
  const { data: dialogs } = useBridgeDialogs(bridgeId, { enabled: unreadCount > 0 });
  const { mutateAsync: markRead } = useMarkBridgeDialogRead();
  const messageId = dialogs?.find(({ id }) => id === dialogId)?.last?.id;
  // Marking needs all three ids. With 3 unread and the dialogs still loading, messageId is
  // undefined and nothing is drawn; the entry appears once the list arrives. A dialog without a
  // last message gets no entry either.
  if (unreadCount === 0 || !bridgeId || !dialogId || !messageId) return null;
  return (
    <ReadAll
      onRead={() => markRead({ bridgeId, dialogId, messageId })}
      errorText={t("Не удалось отметить диалог прочитанным")}
    />
  );
}

export function BridgeDialogEntries({ teamId, item: { id, bridgeId, externalThreadId } }: ItemProps) {
  const { t } = useI18n();
  // Two ids are at work here: id finds the row in the overview, while externalThreadId together
  // with bridgeId makes the link.
  const { mutate: remove, isPending } = useRemoveBridgeDialogFromList(teamId);
  // Removal takes the whole row, not an id. Until the row is found the entry is disabled, and it
  // is disabled again while a removal runs, so a second click can't start another.
  const dialog = findRow(useTeamOverview(teamId).data?.bridgeThreads, id);
  return (
    <>
      {bridgeId && externalThreadId && <CopyLink path={bridgeDialogPath(bridgeId, externalThreadId)} />}
      <ContextMenuItem disabled={!dialog || isPending} onClick={() => dialog && remove(dialog)}>
        <ListX aria-hidden />
        {t("Убрать из списка")}
      </ContextMenuItem>
    </>
  );
}
