import { Plus } from "lucide-react";
import { useNavigate } from "react-router";
import { channelKindStyle } from "@/entities/channels/kindStyle";
import { useChannelCatalogQuery } from "@/entities/channels/queries";
import type { ChannelKind } from "@/entities/channels/records";
import { useStreamAccess } from "@/entities/streams/access";
import { pickLocalizedText } from "@/shared/lib/i18n/localizedTexts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { channelsPath, newChannelPath } from "@/shared/lib/routes/channelPaths";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { CatalogTile, TileSection } from "@/widgets/catalog-items/CatalogTile";
import { ColumnPage } from "@/widgets/chat-header/ColumnPage";
import { ChannelKindMark } from "./ChannelKindMark";

/** What kinds of channels can be connected. */
export function ChannelCatalog({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const { isTeamAdmin, isAccessLoading } = useStreamAccess(teamId, null);
  const { data: kinds, isError, refetch } = useChannelCatalogQuery(teamId, { enabled: isTeamAdmin });
  const isLoading = isAccessLoading || (isTeamAdmin && !kinds && !isError);
  return (
    <ColumnPage title={t("Новый канал")} backTo={channelsPath()}>
      {isLoading ? null : !isTeamAdmin ? (
        <p className="m-auto max-w-80 text-balance text-center text-muted-foreground text-sm">
          {t("Для добавления каналов нужны права администратора команды")}
        </p>
      ) : !kinds?.length ? (
        <LoadErrorState
          className="m-auto"
          title={isError ? t("Не удалось загрузить типы каналов") : t("Подключать пока нечего")}
          onRetry={() => void refetch()}
        />
      ) : (
        <TileSection
          title={t("С чего начать")}
          hint={t("Выберите тип канала, чтобы продолжить")}
          count={kinds.length}
        >
          {kinds.map((kind, index) => (
            <ChannelKindTile key={kind.id} kind={kind} index={index} />
          ))}
        </TileSection>
      )}
    </ColumnPage>
  );
}

function ChannelKindTile({ kind, index }: { kind: ChannelKind; index: number }) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const name = pickLocalizedText(kind.name) ?? kind.id;
  const { accent, label } = channelKindStyle(kind.id, name);
  return (
    <CatalogTile
      accent={accent}
      name={name}
      index={index}
      kindName={t(label)}
      mark={<ChannelKindMark kindId={kind.id} name={name} />}
      description={pickLocalizedText(kind.description)}
      label={t("Добавить канал: {{label}}", { label: name })}
      onClick={() => void navigate(newChannelPath(kind.id))}
      footer={
        <span className="flex items-center gap-1 font-medium text-primary">
          <Plus aria-hidden className="size-4" />
          {t("Добавить канал")}
        </span>
      }
    />
  );
}
