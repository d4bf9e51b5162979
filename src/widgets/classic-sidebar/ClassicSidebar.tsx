import { useEffect, useRef } from "react";
import { useLocation } from "react-router";
import { useTeamStreamsOverview } from "@/entities/streams/chatLists";
import { usePinnedThreadsByStream } from "@/entities/streams/pinned";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { type OpenSidebarItem, useOpenSidebarItem } from "@/features/sidebar-items/useOpenSidebarItem";
import { useSidebarItems } from "@/features/sidebar-items/useSidebarItems";
import { useTeamRooms } from "@/features/sidebar-items/useTeamRooms";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { workspaceRouteParams } from "@/shared/lib/routes/workspaceRouteParams";
import { writeLocal } from "@/shared/lib/storage/localStore";
import { ProductWordmark } from "@/shared/ui/ProductWordmark";
import { SidebarListSkeleton } from "@/shared/ui/placeholders/SidebarListSkeleton";
import { UnifiedSidebarList } from "@/widgets/sidebar/UnifiedSidebarList";
import { useOpenRowInView } from "@/widgets/sidebar/useOpenRowInView";
import { activeItemIdOf } from "@/widgets/sidebar/WorkspaceSidebar";
import { AgentsSection } from "./AgentsSection";
import { ChannelsSection } from "./ChannelsSection";
import { SidebarSection } from "./SidebarSection";
import { StreamSection } from "./StreamSection";
import { TeamHeader } from "./TeamHeader";
import { useCreateActions } from "./useCreateActions";

interface ClassicSidebarProps {
  /** Told after every navigation from here. With it the sidebar stands in a drawer. */
  onNavigate?: () => void;
}

/** What a workspace with channels and agents has, each kind in a section of its own. */
export default function ClassicSidebar({ onNavigate }: ClassicSidebarProps) {
  const { t } = useI18n();
  const teamId = useActiveWorkspaceId();
  const streams = useTeamStreamsOverview(teamId);
  const rooms = useTeamRooms(teamId);
  const { items } = useSidebarItems(teamId);
  const pinnedThreads = usePinnedThreadsByStream(
    teamId,
    streams.data.map(({ id }) => id),
  );
  const open = useOpenSidebarItem(teamId, onNavigate);
  const create = useCreateActions(teamId, onNavigate);

  const { pathname } = useLocation();
  const route = workspaceRouteParams(pathname);
  const activeItemId = activeItemIdOf(route, items);
  const scroller = useRef<HTMLDivElement>(null);
  const keepRowInPlace = useOpenRowInView(scroller, activeItemId, items);
  const openItem: OpenSidebarItem = (item, subId) => {
    keepRowInPlace(item.id);
    open(item, subId);
  };
  useEffect(() => {
    if (teamId && route.streamId) writeLocal(`ui.lastStreamId:${teamId}`, route.streamId);
  }, [teamId, route.streamId]);

  if (!teamId) return null;
  const isAwaited = streams.isLoading && streams.data.length === 0;
  const roomItems = items.filter(({ kind }) => kind === "chat" || kind === "thread");
  return (
    <nav aria-label={t("Команды и каналы")} className="flex h-full min-h-0 flex-col">
      <div
        ref={scroller}
        className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto overscroll-contain p-2"
      >
        {isAwaited && !streams.isFetched ? (
          // The rooms stand above the streams, and come with them.
          <SidebarListSkeleton />
        ) : (
          <>
            <TeamHeader teamId={teamId} onNavigate={onNavigate} />
            {(roomItems.length > 0 || rooms.isError) && (
              <SidebarSection
                title={t("Комнаты")}
                add={create.room}
                {...rooms}
                isEmpty={roomItems.length === 0}
              >
                <UnifiedSidebarList
                  items={roomItems}
                  activeItemId={activeItemId}
                  onOpen={openItem}
                  // The section tells these itself.
                  isLoading={false}
                  isError={false}
                  onRetry={rooms.refetch}
                  isFolderActive={false}
                  teamId={teamId}
                />
              </SidebarSection>
            )}
            <SidebarSection
              title={t("sidebar.streams.title")}
              add={create.stream}
              {...streams}
              isEmpty={streams.data.length === 0}
            >
              {isAwaited && <SidebarListSkeleton rows={3} />}
              {streams.data.map(({ id, unreadThreads }) => {
                const item = items.find((each) => each.kind === "stream" && each.id === id);
                return (
                  item && (
                    <StreamSection
                      key={id}
                      teamId={teamId}
                      item={item}
                      unreadThreads={unreadThreads}
                      pinnedThreads={pinnedThreads.get(id)}
                      isActive={id === activeItemId}
                      openThreadId={route.threadId}
                      onOpen={openItem}
                    />
                  )
                );
              })}
            </SidebarSection>
            <AgentsSection teamId={teamId} pathname={pathname} onNavigate={onNavigate} add={create.agent} />
            <ChannelsSection
              teamId={teamId}
              pathname={pathname}
              onNavigate={onNavigate}
              add={create.channel}
            />
          </>
        )}
      </div>
      {!onNavigate && <ProductWordmark className="self-end px-4 py-2" />}
    </nav>
  );
}
