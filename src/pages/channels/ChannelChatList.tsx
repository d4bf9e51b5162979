import { useQueryClient } from "@tanstack/react-query";
import { Settings } from "lucide-react";
import { useEffect, useMemo, useRef } from "react";
import { useNavigate } from "react-router";
import { useChannelCallStore } from "@/entities/calls/channelCalls";
import { channelsCache } from "@/entities/channels/cache";
import { addCallsToChats, type CalledChat } from "@/entities/channels/calls";
import { channelDialogKey } from "@/entities/channels/dialogKey";
import { parseChannelEvent } from "@/entities/channels/events";
import { useChannelThreadsQuery } from "@/entities/channels/queries";
import { useChannelTopic } from "@/entities/channels/realtime";
import { type Channel, canEditChannel } from "@/entities/channels/records";
import { getPublicOrigin } from "@/shared/config/publicOrigin";
import { copyWithToast } from "@/shared/lib/copyWithToast";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { useSameSelection } from "@/shared/lib/react/useSame";
import { useRejoinResync } from "@/shared/lib/realtime/useRejoinResync";
import { channelSettingsPath, channelThreadPath } from "@/shared/lib/routes/channelPaths";
import { homePath } from "@/shared/lib/routes/paths";
import { NOTICE_ROOM_CLASS } from "@/shared/ui/chatStyles";
import { MobilePageHeader } from "@/shared/ui/MobilePageHeader";
import { ChatRowsSkeleton } from "@/shared/ui/placeholders/ThreadRowSkeleton";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import type { ThreadRowData } from "@/widgets/lists/ThreadRow";
import { ThreadsList } from "@/widgets/lists/ThreadsList";
import { ChannelFilter } from "./ChannelFilter";
import { ChannelKindMark } from "./ChannelKindMark";
import { useChannelFilter } from "./useChannelFilter";

interface ChannelChatListProps {
  teamId: string;
  channel: Channel;
  chatId: string | null;
}

export function ChannelChatList({ teamId, channel, chatId }: ChannelChatListProps) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const { id: channelId } = channel;
  const { filter } = useChannelFilter(teamId, channelId);
  const query = useChannelThreadsQuery(teamId, channelId, filter);
  const rows = useRows(teamId, channelId, query.data ?? []);
  const chatIds = new Map(rows.map(({ id, chatId }) => [id, chatId]));
  const pathOf = (key: string) => channelThreadPath(channelId, chatIds.get(key) ?? "");
  const shownThreadId = useRef<string>(null);
  return (
    <>
      <ListHeader teamId={teamId} channel={channel} />
      {query.isLoading ? (
        <ChatRowsSkeleton />
      ) : (
        <ThreadsList
          // A channel's dialogs are threads of no stream.
          teamId={teamId}
          streamId=""
          shownThreadId={shownThreadId}
          threads={rows}
          openThreadId={chatId && channelDialogKey(channelId, chatId)}
          pagination={{
            hasMore: query.hasNextPage,
            isLoading: query.isFetching,
            hasFailed: query.isError,
            onLoadMore: () => void query.fetchNextPage(),
          }}
          emptyText={filter ? t("Ничего не найдено") : t("Нет чатов в выбранном канале")}
          emptyDescription={filter ? undefined : t("В выбранном канале пока нет доступных чатов")}
          onOpenThread={(key) => void navigate(pathOf(key))}
          onCopyThreadLink={(key) =>
            void copyWithToast(getPublicOrigin() + pathOf(key), t("Ссылка скопирована"))
          }
        />
      )}
    </>
  );
}

function ListHeader({ teamId, channel }: Omit<ChannelChatListProps, "chatId">) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const isMobile = useIsMobileLayout();
  const { id, kindId, name } = channel;
  const buttons = (
    <>
      <ChannelFilter teamId={teamId} channelId={id} />
      {canEditChannel(channel) && (
        <TooltipIconButton
          tooltip={t("Настройки канала")}
          onClick={() => void navigate(channelSettingsPath(id))}
        >
          <Settings aria-hidden />
        </TooltipIconButton>
      )}
    </>
  );
  if (isMobile) {
    return (
      <MobilePageHeader title={name} backTo={homePath()}>
        {buttons}
      </MobilePageHeader>
    );
  }
  return (
    <header className={`${NOTICE_ROOM_CLASS} flex h-header shrink-0 items-center gap-1 ps-3 pe-2`}>
      <ChannelKindMark kindId={kindId} name={name} className="size-7 rounded-lg" />
      <h1 title={name} className="ms-1.5 min-w-0 flex-1 truncate font-semibold text-sm">
        {name}
      </h1>
      {buttons}
    </header>
  );
}

/** Named as drafts and unsent messages are, so that the rows tell of those. */
function useRows(
  teamId: string,
  channelId: string,
  known: readonly CalledChat[],
): (ThreadRowData & { chatId: string })[] {
  const { t } = useI18n();
  const client = useQueryClient();
  const calls = useChannelCallStore(
    useSameSelection(({ byThread }) =>
      Object.values(byThread).filter((call) => call.channelId === channelId),
    ),
  );
  const refresh = () => channelsCache.refetchChannelSoon(client, teamId, channelId);
  const { joinCount } = useChannelTopic({
    teamId,
    channelId,
    onMessage: ({ event, payload }) => parseChannelEvent(channelId, event, payload) && refresh(),
  });
  useRejoinResync({ joinCount, resync: refresh });

  const { chats, areAllListed } = useMemo(() => addCallsToChats(known, calls), [known, calls]);
  useEffect(() => {
    if (!areAllListed) channelsCache.refetchChannelSoon(client, teamId, channelId);
  }, [areAllListed, client, teamId, channelId]);

  return useMemo(
    () =>
      chats.map(({ id: chatId, title, last, callState }) => ({
        id: channelDialogKey(channelId, chatId),
        chatId,
        title,
        sipCallState: callState,
        ...(last
          ? {
              lastMessage: last.text.trim() || t("Вложение"),
              lastAuthor: last.authorName ?? undefined,
              lastTime: last.at,
            }
          : callState && {
              lastMessage: callState === "active" ? t("Идет звонок") : t("Входящий звонок"),
            }),
      })),
    [chats, channelId, t],
  );
}
