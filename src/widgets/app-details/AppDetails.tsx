import { ArrowLeftRight, History, Info, MessageSquare, Tag, TriangleAlert, UserRound } from "lucide-react";
import { installationOwner } from "@/entities/apps/access";
import { tagLabel } from "@/entities/apps/appTags";
import { useInstallationDetailQuery } from "@/entities/apps/detail";
import { isHealthStarting } from "@/entities/apps/installationStates";
import { useCatalogAppQuery } from "@/entities/apps/queries";
import type { CatalogApp, InstallationHealth } from "@/entities/apps/records";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { selectTeamUsers } from "@/entities/team-overview/selectors";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { closeAppDialog } from "@/features/apps/dialogRequest";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { PresenceAvatar } from "@/features/user-card/PresenceAvatar";
import { useUserCardActions } from "@/features/user-card/userCardActions";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { MarkdownArticle } from "@/shared/ui/markdown/MarkdownArticle";
import { AccessSection } from "./AccessSection";
import { AppFacts } from "./AppFacts";
import { AppHeader } from "./AppHeader";
import { BalanceSection } from "./BalanceSection";
import { BotsSection } from "./BotsSection";
import { BridgeRow } from "./BridgeRow";
import { DetailsSection } from "./DetailsSection";
import { DomainsSection } from "./DomainsSection";
import { formatDetailDate, formatHealthSince } from "./detailTexts";
import { MyBuilder } from "./MyBuilder";
import { PurchaseComplaint } from "./PurchaseComplaint";

/** Each section stands only where there is something to tell or to do. */
export function AppDetails({ tile }: { tile: InstalledAppTile }) {
  const { t } = useI18n();
  const { app, canManage, isOwner } = tile;
  const { data: offer } = useCatalogAppQuery(app.appGlobalId ?? null);
  const { data: detail } = useInstallationDetailQuery(tile.id);
  const viewerId = useViewerUuid();
  const isAuthor = viewerId !== null && offer?.author?.id === viewerId;
  const wasBought = offer !== undefined && (offer.isPurchased || offer.price > 0);
  const description = app.description || offer?.description;
  const { bridges = [] } = app;
  const hasBots = Boolean(app.bot) || Boolean(app.bots?.length);
  const ownsDomains = detail?.app?.isOwner ?? isOwner;
  return (
    <>
      <AppHeader tile={tile} health={detail?.health ?? null} />
      {canManage && detail?.health && <HealthWarning health={detail.health} />}
      {offer && offer.tags.length > 0 && (
        <DetailsSection icon={Tag} title={t("Теги")}>
          <ul className="flex flex-wrap gap-1.5">
            {offer.tags.map((tag) => (
              <li
                key={tag}
                className="flex h-6 items-center rounded-full bg-accent px-2.5 font-medium text-muted-foreground text-xs"
              >
                {tagLabel(tag)}
              </li>
            ))}
          </ul>
        </DetailsSection>
      )}
      {description && (
        <DetailsSection icon={Info} title={t("Описание")}>
          <div className="[&>div]:text-sm [&>div]:leading-normal">
            <MarkdownArticle content={description} />
          </div>
        </DetailsSection>
      )}
      <Owner tile={tile} />
      <AppFacts tile={tile} offer={offer} host={detail?.app?.host ?? app.host ?? null} />
      {detail?.domains && (detail.domains.length > 0 || ownsDomains) && (
        <DomainsSection installationId={tile.id} domains={detail.domains} isOwner={ownsDomains} />
      )}
      {app.allowsAddingBots !== undefined && hasBots && <BotsSection app={app} canEdit={canManage} />}
      {canManage && app.startsAfterTopUp !== undefined && <BalanceSection app={app} />}
      {isOwner && !isAuthor && wasBought && <PurchaseComplaint installationId={tile.id} />}
      {bridges.length > 0 && (
        <DetailsSection icon={ArrowLeftRight} title={t("Мосты")}>
          {bridges.map((bridge) => (
            <BridgeRow key={bridge.id} {...bridge} />
          ))}
        </DetailsSection>
      )}
      {tile.isBuilder && bridges.length === 0 && (
        <MyBuilder installationId={tile.sharedRole ? tile.id : undefined} />
      )}
      {tile.canShare && <AccessSection tile={tile} />}
      {offer && offer.versions.length > 0 && <Versions versions={offer.versions} />}
    </>
  );
}

function HealthWarning({ health }: { health: InstallationHealth }) {
  const { t } = useI18n();
  if (health.state !== "UNHEALTHY" || isHealthStarting(health)) return null;
  return (
    <div role="status" className="mx-5 mb-4 flex gap-2.5 rounded-xl bg-warning-soft px-3.5 py-3 text-ui">
      <TriangleAlert aria-hidden className="mt-px size-4 shrink-0 text-warning" />
      <p>
        {health.since === null
          ? t(
              "Приложение не отвечает на проверку здоровья. Платформа сама его не перезапускает — перезапустите или обновите приложение.",
            )
          : t(
              "Приложение не отвечает на проверку здоровья с {{since}}. Платформа сама его не перезапускает — перезапустите или обновите приложение.",
              { since: formatHealthSince(health.since) },
            )}
      </p>
    </div>
  );
}

function Owner({ tile }: { tile: InstalledAppTile }) {
  const { t } = useI18n();
  const { data: members = [] } = useTeamOverviewSelect(useActiveWorkspaceId(), selectTeamUsers);
  const { openChat } = useUserCardActions();
  const owner = installationOwner(tile.app, members);
  if (!owner) return null;
  const name = owner.name ?? t("Неизвестный");
  return (
    <DetailsSection icon={UserRound} title={t("Владелец")}>
      <button
        type="button"
        title={t("Написать")}
        disabled={!openChat}
        onClick={() => {
          closeAppDialog();
          void openChat?.(owner.id, name);
        }}
        className="-mx-2 flex min-h-11 w-[calc(100%+1rem)] items-center gap-2.5 rounded-lg px-2 text-start font-medium outline-none hover:bg-accent focus-visible:focus-ring"
      >
        <PresenceAvatar userId={owner.id} name={owner.name} avatarUrl={owner.avatarUrl} />
        <span className="min-w-0 flex-1 truncate">{name}</span>
        <MessageSquare aria-hidden className="size-4 text-faint-foreground" />
      </button>
    </DetailsSection>
  );
}

function Versions({ versions }: Pick<CatalogApp, "versions">) {
  const { t } = useI18n();
  return (
    <DetailsSection icon={History} title={t("Версии")}>
      <ul className="flex flex-col gap-3">
        {versions.map(({ id, name, publishedAt, description }) => (
          <li key={id}>
            <p className="flex items-baseline justify-between gap-3">
              <span className="truncate font-medium">{name || id}</span>
              {publishedAt !== null && (
                <span className="shrink-0 text-muted-foreground text-xs">
                  {formatDetailDate(publishedAt)}
                </span>
              )}
            </p>
            {description && (
              <p className="wrap-anywhere whitespace-pre-line text-muted-foreground text-ui">{description}</p>
            )}
          </li>
        ))}
      </ul>
    </DetailsSection>
  );
}
