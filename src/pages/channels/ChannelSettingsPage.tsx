import { useNavigate } from "react-router";
import { useChannelCatalogQuery, useTeamChannelsQuery } from "@/entities/channels/queries";
import { canEditChannel } from "@/entities/channels/records";
import { pickLocalizedText } from "@/shared/lib/i18n/localizedTexts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { channelPath, channelsPath, newChannelPath } from "@/shared/lib/routes/channelPaths";
import { Button } from "@/shared/ui/Button";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { ColumnPage } from "@/widgets/chat-header/ColumnPage";
import { ChannelSettingsForm } from "./ChannelSettingsForm";

interface ChannelSettingsPageProps {
  teamId: string;
  /** Null: a new one is made. */
  channelId: string | null;
  /** Of the new one. */
  kindId: string | null;
}

export function ChannelSettingsPage({ teamId, channelId, kindId }: ChannelSettingsPageProps) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const channels = useTeamChannelsQuery(teamId);
  const catalog = useChannelCatalogQuery(teamId);
  const channel = channels.data?.find(({ id }) => id === channelId);
  const kind = catalog.data?.find(({ id }) => id === (channel?.kindId ?? kindId));
  const kindName = kind && (pickLocalizedText(kind.name) ?? kind.id);

  const content = () => {
    const needed = channelId ? channels : catalog;
    if (needed.isLoading) return <Note>{t("Загрузка...")}</Note>;
    if (!needed.data) {
      const title = channelId ? t("Не удалось загрузить каналы") : t("Не удалось загрузить типы каналов");
      return <LoadErrorState className="m-auto" title={title} onRetry={() => void needed.refetch()} />;
    }
    if (channelId && !channel) return <Note>{t("Канал не найден или недоступен.")}</Note>;
    if (channel && !canEditChannel(channel)) return <Note>{t("Нет доступа к настройкам канала")}</Note>;
    if (!channel && !kind) {
      return (
        <Note>
          {t("Выберите тип канала из каталога")}
          <Button variant="outline" onClick={() => void navigate(newChannelPath())}>
            {t("К каталогу")}
          </Button>
        </Note>
      );
    }
    return (
      <ChannelSettingsForm
        teamId={teamId}
        channel={channel}
        kind={{
          id: kind?.id ?? channel?.kindId ?? "",
          name: kindName ?? channel?.kindId,
          description: pickLocalizedText(kind?.description ?? null),
        }}
      />
    );
  };
  return (
    <ColumnPage
      title={channelId ? t("Настройки канала") : t("Новый канал")}
      backTo={channelId ? channelPath(channelId) : channelsPath()}
    >
      {content()}
    </ColumnPage>
  );
}

const Note = ({ children }: { children: React.ReactNode }) => (
  <div className="m-auto flex flex-col items-center gap-3 text-center text-muted-foreground text-sm">
    {children}
  </div>
);
