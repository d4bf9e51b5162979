import { Link2, LoaderCircle, RefreshCw } from "lucide-react";
import type { AppShareLink } from "@/entities/apps/records";
import { useRevokeShareLink, useShareLinksQuery } from "@/entities/apps/shareLinks";
import { appsErrorText } from "@/entities/apps/texts";
import { useTeamOverview } from "@/entities/team-overview/queries";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useThreadDetailsQuery } from "@/entities/threads/queries";
import { translate } from "@/shared/lib/i18n/translate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { Button } from "@/shared/ui/Button";
import { Skeleton, SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";
import { shareLinkSubtitle, shareTargetLabel } from "./shareLinkTexts";

const NO_OVERVIEW = { streams: [], chats: [], users: [] };

/** The chats whose people may take the app by a link. */
export function ShareLinks({ installationId }: { installationId: string }) {
  const { t } = useI18n();
  const { data: links, isLoading, refetch } = useShareLinksQuery(installationId);
  const { data: overview = NO_OVERVIEW } = useTeamOverview(useActiveWorkspaceId());
  const viewerId = useViewerIn(useActiveWorkspaceId());
  const revoking = useRevokeShareLink(installationId, {
    onError: (error) => appToast.error(appsErrorText(error, t("Не удалось убрать ссылку"))),
  });
  return (
    <>
      <h4 className="mt-4 font-medium text-muted-foreground text-xs">{t("Ссылки в чатах")}</h4>
      {links?.map((link) => {
        const isRevoking = revoking.isPending && revoking.variables === link.id;
        return (
          <div key={link.id} className="flex min-h-12 items-center gap-2.5">
            <span className="flex size-8 shrink-0 items-center justify-center rounded-full bg-accent text-muted-foreground">
              <Link2 aria-hidden className="size-4" />
            </span>
            <span className="min-w-0 flex-1">
              <LinkTexts
                link={link}
                place={shareTargetLabel(link, overview)}
                subtitle={shareLinkSubtitle(link, overview, viewerId)}
              />
            </span>
            <Button
              variant="ghost"
              size="sm"
              className="-mr-2 text-muted-foreground max-md:h-10"
              disabled={isRevoking}
              onClick={() => revoking.mutate(link.id)}
            >
              {isRevoking && <LoaderCircle aria-hidden className="animate-spin" />}
              {t("Отозвать")}
            </Button>
          </div>
        );
      })}
      {links?.length === 0 && (
        <p className="mt-1 text-muted-foreground text-ui">{t("Приложением ещё не делились в чатах")}</p>
      )}
      {!links && isLoading && <LinksSkeleton />}
      {!links && !isLoading && (
        <Button variant="ghost" size="sm" className="mt-1 -ml-2" onClick={() => void refetch()}>
          <RefreshCw aria-hidden />
          {t("Повторить")}
        </Button>
      )}
    </>
  );
}

/** Only its title tells a chat of a stream from the others there. */
function LinkTexts({ link, place, subtitle }: { link: AppShareLink; place: string; subtitle: string }) {
  const { id, streamId } = link.target ?? {};
  const { data: thread } = useThreadDetailsQuery(useActiveWorkspaceId(), streamId && id, { streamId });
  const title = thread?.title;
  return (
    <>
      <span className="block truncate font-medium">{title || place}</span>
      <span className="block text-muted-foreground text-xs">
        {title ? `${place} · ${subtitle}` : subtitle}
      </span>
    </>
  );
}

const LinksSkeleton = () => (
  <SkeletonRegion label={translate("Загрузка…")}>
    {["w-48", "w-32"].map((width) => (
      <div key={width} className="flex h-12 items-center gap-2.5">
        <Skeleton className="size-8 rounded-full" />
        <SkeletonLine className={width} lineClassName="flex-1" />
        <Skeleton className="h-6 w-16" />
      </div>
    ))}
  </SkeletonRegion>
);
