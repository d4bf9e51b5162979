import { Plus } from "lucide-react";
import { useNavigate } from "react-router";
import { channelKindStyle } from "@/entities/channels/kindStyle";
import { useChannelCatalogQuery } from "@/entities/channels/queries";
import type { ChannelKind } from "@/entities/channels/records";
import { useStreamAccess } from "@/entities/streams/access";
import { getApiTarget } from "@/shared/config/apiBase";
import { pickLocalizedText } from "@/shared/lib/i18n/localizedTexts";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { channelsPath, newChannelPath } from "@/shared/lib/routes/channelPaths";
import { ACCENT_COLORS } from "@/shared/ui/accents";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { ColumnPage } from "@/widgets/chat-header/ColumnPage";
import { ChannelKindMark } from "./ChannelKindMark";

/** What kinds of channels can be connected. */
export function ChannelCatalog({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const { isTeamAdmin, isAccessLoading } = useStreamAccess(teamId, null);
  const canCreate = isTeamAdmin && getApiTarget().kind !== "fixed";
  const { data: kinds, isError, refetch } = useChannelCatalogQuery(teamId, { enabled: canCreate });
  const isLoading = isAccessLoading || (canCreate && !kinds && !isError);
  return (
    <ColumnPage title={t("Новый канал")} backTo={channelsPath()}>
      {isLoading ? null : !canCreate ? (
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
        <section aria-label={t("С чего начать")} className="flex flex-col gap-3 pt-2">
          <div className="px-1">
            <h2 className="font-semibold text-base">
              {t("С чего начать")}{" "}
              <span className="font-normal text-muted-foreground tabular-nums">{kinds.length}</span>
            </h2>
            <p className="text-muted-foreground text-ui">{t("Выберите тип канала, чтобы продолжить")}</p>
          </div>
          <ul className="grid grid-cols-[repeat(auto-fill,minmax(min(240px,100%),1fr))] gap-3">
            {kinds.map((kind, index) => (
              <ChannelCatalogTile key={kind.id} {...{ kind, index }} />
            ))}
          </ul>
        </section>
      )}
    </ColumnPage>
  );
}

const STEP_MS = 25;
const LONGEST_DELAY_MS = 240;

function ChannelCatalogTile({ kind, index }: { kind: ChannelKind; index: number }) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const name = pickLocalizedText(kind.name) ?? kind.id;
  const look = channelKindStyle(kind.id, name);
  const label = t("Добавить канал: {{label}}", { label: name });
  return (
    <li
      style={{ transitionDelay: `${Math.min(index * STEP_MS, LONGEST_DELAY_MS)}ms` }}
      className="transition duration-220 ease-out starting:translate-y-1 starting:opacity-0"
    >
      <button
        type="button"
        title={label}
        aria-label={label}
        onClick={() => void navigate(newChannelPath(kind.id))}
        className="flex h-full w-full flex-col items-start gap-2.5 rounded-2xl bg-card p-4 text-start shadow-card outline-none transition-colors duration-hover hover:bg-accent focus-visible:focus-ring"
      >
        <span className="flex w-full items-center gap-1.5 text-muted-foreground text-xs">
          <span
            aria-hidden
            className="size-2 rounded-full"
            style={{ background: ACCENT_COLORS[look.accent] }}
          />
          {t(look.label)}
        </span>
        <span className="flex w-full min-w-0 items-center gap-3">
          <ChannelKindMark kindId={kind.id} name={name} />
          <span className="truncate font-semibold text-sm">{name}</span>
        </span>
        <span className="line-clamp-2 text-muted-foreground text-ui">
          {pickLocalizedText(kind.description)}
        </span>
        <span className="mt-auto flex items-center gap-1 font-medium text-primary text-ui">
          <Plus aria-hidden className="size-4" />
          {t("Добавить канал")}
        </span>
      </button>
    </li>
  );
}
