import {
  Archive,
  ArchiveRestore,
  BellRing,
  CheckCheck,
  Circle,
  FolderInput,
  FolderPlus,
  LogOut,
  Pin,
  PinOff,
  Trash2,
} from "lucide-react";
import type { ComponentProps } from "react";
import { buildChatRoleCapabilities } from "@/entities/chats/roles";
import { useTeamFolders } from "@/entities/folders/queries";
import { type FolderItemRef, isSameFolderItem, withoutAllFolder } from "@/entities/folders/records";
import { useStreamAccess } from "@/entities/streams/access";
import { isMutedNow } from "@/entities/team-overview/conversationState";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { useThreadDetailsQuery } from "@/entities/threads/queries";
import {
  useDeleteChatRequestStore,
  useGuestThreadLeaveRequestStore,
  useLeaveChatRequestStore,
} from "@/features/chat-lifecycle/farewellRequests";
import { MuteSubmenu } from "@/features/conversation-actions/MuteSubmenu";
import {
  type StateAction,
  useConversationStateAction,
} from "@/features/conversation-actions/useConversationStateAction";
import { useMarkItemRead } from "@/features/conversation-actions/useMarkItemRead";
import { useMuteUntil } from "@/features/conversation-actions/useMuteUntil";
import { useFolderDialogRequests } from "@/features/folders/folderDialogRequests";
import { useFolderMutations } from "@/features/folders/useFolderMutations";
import { useItemPin } from "@/features/folders/useItemPin";
import type { SidebarItem } from "@/features/sidebar-items/items";
import { useStreamDeleteRequestStore } from "@/features/stream-removal/removalRequests";
import { useLeaveStream } from "@/features/stream-removal/useLeaveStream";
import { chatResourceKind } from "@/shared/lib/addresses/threadPaths";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import {
  CONTEXT_MENU_ITEM_LAYOUT,
  ContextMenuCheckboxItem,
  ContextMenuItem,
  ContextMenuSeparator,
  ContextMenuSub,
  ContextMenuSubContent,
  ContextMenuSubTrigger,
} from "@/shared/ui/ContextMenu";
import { PlacedMenu } from "@/shared/ui/PlacedMenu";
import type { MenuPlace } from "@/shared/ui/useMenuPlace";
import {
  BridgeDialogEntries,
  BridgeDialogReadEntry,
  BridgeEntries,
  BridgeStateEntries,
} from "./BridgeMenuEntries";

interface ItemProps {
  teamId: string;
  item: SidebarItem;
}

interface SidebarItemMenuProps
  extends ItemProps,
    MenuPlace,
    Pick<ComponentProps<typeof PlacedMenu>, "finalFocus"> {
  hasFolders: boolean;
  /** See `useItemPin`. */
  listFolderId: string | null | undefined;
}

/** The quick actions on one conversation. */
export default function SidebarItemMenu({
  teamId,
  item,
  hasFolders,
  listFolderId,
  ...place
}: SidebarItemMenuProps) {
  const { kind, itemType, id, title, bridgeId } = item;
  const isOfBridge = kind === "bridge" || kind === "bridgeThread";
  if (itemType === "GUEST_THREAD") {
    return (
      <PlacedMenu {...place} title={title} className="min-w-56">
        <LeaveAsGuestEntry teamId={teamId} item={item} />
      </PlacedMenu>
    );
  }
  return (
    <PlacedMenu {...place} title={title} className="min-w-56">
      {kind === "bridge" ? (
        <BridgeStateEntries teamId={teamId} item={item} onClose={place.onClose} />
      ) : kind === "bridgeThread" ? (
        <BridgeDialogReadEntry item={item} />
      ) : (
        <>
          <ReadAllEntry teamId={teamId} item={item} />
          <StateEntries teamId={teamId} item={item} onClose={place.onClose} />
        </>
      )}
      {hasFolders && (
        <PinAndFolderEntries
          teamId={teamId}
          item={{ itemType, itemId: id, bridgeId }}
          listFolderId={listFolderId}
        />
      )}
      {hasFolders && isOfBridge && <ContextMenuSeparator />}
      {kind === "bridge" && <BridgeEntries teamId={teamId} item={item} />}
      {kind === "bridgeThread" && <BridgeDialogEntries teamId={teamId} item={item} />}
      {kind === "chat" && itemType !== "SYSTEM_CHAT" && <LeaveOrDeleteEntry teamId={teamId} item={item} />}
      {itemType === "STREAM" && <LeaveAndDeleteStreamEntries teamId={teamId} item={item} />}
    </PlacedMenu>
  );
}

function LeaveAsGuestEntry({ teamId, item: { id, streamId, title } }: ItemProps) {
  const { t } = useI18n();
  const { request } = useGuestThreadLeaveRequestStore.getState();
  return (
    <ContextMenuItem
      variant="destructive"
      onClick={() => streamId && request({ teamId, streamId, threadId: id, title })}
    >
      <LogOut aria-hidden />
      {t("Выйти из чата")}
    </ContextMenuItem>
  );
}

/** Members of a group leave it; its owner, and anybody in a chat without roles, can only delete it. */
function LeaveOrDeleteEntry({ teamId, item: { id, title } }: ItemProps) {
  const { t } = useI18n();
  const viewerId = useViewerIn(teamId);
  const { data: details, isPending } = useThreadDetailsQuery(teamId, id, { resource: chatResourceKind() });
  // A menu that opens upwards would move all other entries away under the pointer when this one comes.
  if (isPending) {
    return (
      <div className="invisible">
        <ContextMenuSeparator />
        <div className={CONTEXT_MENU_ITEM_LAYOUT} />
      </div>
    );
  }
  if (!details) return null;
  const { hasRoles, isOwner } = buildChatRoleCapabilities(details, viewerId);
  const canLeave = hasRoles && !isOwner;
  const store = canLeave ? useLeaveChatRequestStore : useDeleteChatRequestStore;
  return (
    <>
      <ContextMenuSeparator />
      <ContextMenuItem
        variant="destructive"
        onClick={() => store.getState().request({ teamId, chatId: id, title })}
      >
        {canLeave ? <LogOut aria-hidden /> : <Trash2 aria-hidden />}
        {canLeave ? t("Выйти из чата") : t("Удалить чат")}
      </ContextMenuItem>
    </>
  );
}

function LeaveAndDeleteStreamEntries({ teamId, item: { id, title } }: ItemProps) {
  const { t } = useI18n();
  const { canLeave, requestLeave } = useLeaveStream(teamId, id, title);
  const { isStreamAdmin } = useStreamAccess(teamId, id);
  const requestDeletion = () =>
    useStreamDeleteRequestStore.getState().request({ teamId, streamId: id, streamName: title });
  if (!canLeave && !isStreamAdmin) return null;
  return (
    <>
      <ContextMenuSeparator />
      {canLeave && (
        <ContextMenuItem variant="destructive" onClick={requestLeave}>
          <LogOut aria-hidden />
          {t("Выйти из команды")}
        </ContextMenuItem>
      )}
      {isStreamAdmin && (
        <ContextMenuItem variant="destructive" onClick={requestDeletion}>
          <Trash2 aria-hidden />
          {t("Удалить команду")}
        </ContextMenuItem>
      )}
    </>
  );
}

const targetOf = ({ itemType, id }: SidebarItem) =>
  ({ kind: itemType === "STREAM" ? "stream" : "chat", id }) as const;

function ReadAllEntry({ teamId, item }: ItemProps) {
  const { t } = useI18n();
  const { mutate } = useMarkItemRead(teamId);
  if (item.unreadCount === 0) return null;
  return (
    <>
      <ContextMenuItem onClick={() => mutate(targetOf(item))}>
        <CheckCheck aria-hidden />
        {t("Прочитать всё")}
      </ContextMenuItem>
      <ContextMenuSeparator />
    </>
  );
}

/** Each is offered when the service keeps such a thing for the conversation. */
function StateEntries({ teamId, item, onClose }: ItemProps & { onClose(): void }) {
  const { t } = useI18n();
  const { mutate } = useConversationStateAction(teamId);
  const { setMutedUntil } = useMuteUntil(teamId, targetOf(item));
  const { itemType, unreadCount, state } = item;
  if (!state) return null;

  const { markedUnread, mutedUntil, archivedDate } = state;
  const hasMark = itemType !== "STREAM" && markedUnread !== undefined && (markedUnread || unreadCount === 0);
  const hasMute = mutedUntil !== undefined;
  const hasArchive = archivedDate !== undefined && itemType !== "SYSTEM_CHAT";
  if (!hasMark && !hasMute && !hasArchive) return null;

  const act = (action: StateAction) => mutate({ target: targetOf(item), action });
  const isArchived = archivedDate !== null;
  return (
    <>
      {hasMark && (
        <ContextMenuItem onClick={() => act({ type: "markUnread", marked: !markedUnread })}>
          {markedUnread ? <CheckCheck aria-hidden /> : <Circle aria-hidden />}
          {markedUnread ? t("Пометить прочитанным") : t("Пометить непрочитанным")}
        </ContextMenuItem>
      )}
      {hasMute &&
        (isMutedNow(state) ? (
          <ContextMenuItem onClick={() => setMutedUntil(null)}>
            <BellRing aria-hidden />
            {t("Включить звук")}
          </ContextMenuItem>
        ) : (
          <MuteSubmenu mutedUntil={mutedUntil} onMute={setMutedUntil} onClose={onClose} />
        ))}
      {hasArchive && (
        <ContextMenuItem onClick={() => act({ type: "archive", archived: !isArchived })}>
          {isArchived ? <ArchiveRestore aria-hidden /> : <Archive aria-hidden />}
          {isArchived ? t("Вернуть из архива") : t("В архив")}
        </ContextMenuItem>
      )}
      <ContextMenuSeparator />
    </>
  );
}

function PinAndFolderEntries({
  teamId,
  item,
  listFolderId,
}: Pick<SidebarItemMenuProps, "teamId" | "listFolderId"> & { item: FolderItemRef }) {
  const { t } = useI18n();
  const { isPinned, togglePin } = useItemPin(teamId, item, listFolderId);
  const { toggleItem } = useFolderMutations(teamId);
  const folders = withoutAllFolder(useTeamFolders(teamId).data ?? []);

  return (
    <>
      <ContextMenuItem onClick={togglePin}>
        {isPinned ? <PinOff aria-hidden /> : <Pin aria-hidden />}
        {isPinned ? t("Открепить") : t("Закрепить")}
      </ContextMenuItem>
      <ContextMenuSeparator />
      <ContextMenuSub>
        <ContextMenuSubTrigger>
          <FolderInput aria-hidden />
          {t("В папку")}
        </ContextMenuSubTrigger>
        <ContextMenuSubContent className="max-w-72">
          {folders.map(({ id, name, items }) => {
            const isIn = items.some((entry) => isSameFolderItem(entry, item));
            return (
              <ContextMenuCheckboxItem
                key={id}
                checked={isIn}
                onCheckedChange={() => toggleItem(id, item, !isIn)}
                className="px-2"
              >
                <span className="truncate">{name}</span>
              </ContextMenuCheckboxItem>
            );
          })}
          {folders.length > 0 && <ContextMenuSeparator />}
          <ContextMenuItem
            onClick={() =>
              useFolderDialogRequests.getState().request({ teamId, mode: "create", withItem: item })
            }
          >
            <FolderPlus aria-hidden />
            {t("Новая папка")}
          </ContextMenuItem>
        </ContextMenuSubContent>
      </ContextMenuSub>
    </>
  );
}
