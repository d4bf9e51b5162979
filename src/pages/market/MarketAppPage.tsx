import { ArrowLeftRight, Ellipsis, PackageX, Send } from "lucide-react";
import type { ReactNode } from "react";
import { useParams } from "react-router";
import { useTransferDialogStore } from "@/entities/app-transfers/transferDialogStore";
import { appDisplayName } from "@/entities/apps/addresses";
import { tagLabel } from "@/entities/apps/appTags";
import { useAppsCatalogQuery, useCatalogAppQuery } from "@/entities/apps/queries";
import type { CatalogApp } from "@/entities/apps/records";
import { useMarketCardShareStore } from "@/entities/apps/shareRequests";
import { appsErrorText } from "@/entities/apps/texts";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { AppPriceTag } from "@/features/app-purchase/AppPriceTag";
import { AppPurchaseDialog } from "@/features/app-purchase/AppPurchaseDialog";
import { MarketActionButton } from "@/features/app-purchase/MarketActionButton";
import { useMarketAppAction } from "@/features/app-purchase/useMarketAppAction";
import { appSummary } from "@/features/apps/appSummary";
import { offers } from "@/shared/config/contours";
import { formatBillingDate } from "@/shared/lib/format/dates";
import { ApiError } from "@/shared/lib/http/ApiError";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { formatGroupedInteger } from "@/shared/lib/money/formatMoney";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { CHAT_HEADER_ROUND_BUTTON_CLASS } from "@/shared/ui/chatStyles";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from "@/shared/ui/DropdownMenu";
import { EmptyState } from "@/shared/ui/EmptyState";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { MarkdownArticle } from "@/shared/ui/markdown/MarkdownArticle";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";
import { MarketFrame } from "./MarketFrame";
import { OwnAppsFailure } from "./OwnAppsFailure";

/** All that is to be known of an app before one launches it. */
export default function MarketAppPage() {
  const { t } = useI18n();
  const id = normalizeWireId(useParams().appId);
  const listed = useAppsCatalogQuery().data?.find((app) => app.id === id);
  const { data, error, refetch } = useCatalogAppQuery(id);
  const item = data ?? listed;
  if (item) return <AppPage item={item} />;
  const isGone = !id || (error instanceof ApiError && error.status === 404);
  return (
    <MarketFrame isInside>
      {isGone ? (
        <EmptyState icon={PackageX} title={t("Приложение недоступно")} className="h-full" />
      ) : error ? (
        <LoadErrorState
          title={t("Не удалось загрузить приложение")}
          description={appsErrorText(error, t("Проверьте соединение и попробуйте ещё раз"))}
          onRetry={() => void refetch()}
          className="h-full"
        />
      ) : (
        <div aria-busy className={`${COLUMN_CLASS} flex gap-5`}>
          <Skeleton className="size-18 rounded-[22px]" />
          <Skeleton className="mt-3 h-6 w-52 rounded-md" />
        </div>
      )}
    </MarketFrame>
  );
}

const COLUMN_CLASS = "mx-auto max-w-[840px] px-5 py-10 max-md:px-4 max-md:py-5";

function AppPage({ item }: { item: CatalogApp }) {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const { viewOf, ...purchase } = useMarketAppAction();
  const view = viewOf(item);
  const { id, author, versions, tags } = item;
  const name = appDisplayName(item);
  const buying = (
    <>
      {view.state === "none" && <AppPriceTag item={item} className="shrink-0 text-message" />}
      <MarketActionButton view={view} size="lg" className="px-7 max-md:flex-1" />
    </>
  );
  return (
    <MarketFrame
      isInside
      actions={<AppMenu item={item} />}
      footer={
        isMobile && (
          <div className="flex items-center gap-4 border-t bg-background px-4 pt-3 pb-[calc(12px+env(safe-area-inset-bottom))] empty:hidden">
            {buying}
          </div>
        )
      }
    >
      <article aria-label={name} className={COLUMN_CLASS}>
        <OwnAppsFailure />
        <header className="flex items-center gap-5">
          <AppAvatar
            appId={id}
            avatarUrl={item.avatarUrl}
            fallbackName={name}
            className="size-18 rounded-[22px] shadow-card"
            iconClassName="text-2xl"
          />
          <div className="min-w-0 flex-1">
            <h2 className="wrap-anywhere font-semibold text-xl">{name}</h2>
            <p className="mt-0.5 truncate text-muted-foreground text-sm">{author?.name}</p>
          </div>
          {!isMobile && buying}
        </header>
        <div className="mt-8 grid gap-x-12 gap-y-7 md:grid-cols-[minmax(0,1fr)_232px]">
          <MarkdownArticle content={item.description} />
          <aside className="md:col-start-2 md:row-span-2 md:row-start-1">
            <dl>
              <Fact label={t("Запустили")}>{formatGroupedInteger(item.installationsCount)}</Fact>
              {item.latestVersion && <Fact label={t("Версия")}>{item.latestVersion}</Fact>}
              {item.publishedAt !== null && (
                <Fact label={t("Опубликовано")}>{formatBillingDate(item.publishedAt)}</Fact>
              )}
            </dl>
            <div className="mt-3 flex flex-wrap gap-1.5 empty:hidden">
              {tags.map((tag) => (
                <span
                  key={tag}
                  className="flex h-6 items-center rounded-full bg-accent px-2.5 text-muted-foreground text-xs"
                >
                  {tagLabel(tag)}
                </span>
              ))}
            </div>
          </aside>
          {versions.length > 0 && (
            <section className="border-t pt-4">
              <h3 className="font-semibold text-sm">{t("Версии")}</h3>
              {versions.map((version) => (
                <div key={version.id} className="py-2.5">
                  <p className="flex items-baseline gap-2 font-medium text-sm">
                    {version.name}
                    {version.publishedAt !== null && (
                      <span className="font-normal text-muted-foreground text-xs">
                        {formatBillingDate(version.publishedAt)}
                      </span>
                    )}
                  </p>
                  <p className="wrap-anywhere text-muted-foreground text-ui">{version.description}</p>
                </div>
              ))}
            </section>
          )}
        </div>
      </article>
      <AppPurchaseDialog
        prompt={purchase.installPrompt}
        isPending={purchase.isInstallPending}
        onCancel={purchase.cancelInstall}
        onConfirm={purchase.confirmInstall}
      />
    </MarketFrame>
  );
}

const Fact = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="flex h-8 items-center justify-between gap-3 text-ui">
    <dt className="text-muted-foreground">{label}</dt>
    <dd className="min-w-0 truncate font-medium">{children}</dd>
  </div>
);

function AppMenu({ item }: { item: CatalogApp }) {
  const { t } = useI18n();
  const { id: appGlobalId, author } = item;
  const viewerId = useViewerUuid();
  const subject = {
    appGlobalId,
    name: appDisplayName(item),
    description: appSummary(item),
    author: author?.name ?? null,
  };
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        title={t("Действия")}
        aria-label={t("Действия")}
        className={CHAT_HEADER_ROUND_BUTTON_CLASS}
      >
        <Ellipsis aria-hidden className="size-[18px]" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuItem onClick={() => useMarketCardShareStore.getState().open(subject)}>
          <Send aria-hidden />
          {t("Отправить в чат…")}
        </DropdownMenuItem>
        {author && author.id === viewerId && offers("apps") && (
          <DropdownMenuItem
            onClick={() => useTransferDialogStore.getState().open({ kind: "CARDS", itemIds: [appGlobalId] })}
          >
            <ArrowLeftRight aria-hidden />
            {t("Передать…")}
          </DropdownMenuItem>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
