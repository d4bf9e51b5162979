import { ArrowLeftRight } from "lucide-react";
import { useState } from "react";
import { Navigate, useParams } from "react-router";
import type { OfferDirection } from "@/entities/app-transfers/cache";
import { useTransferOffer, useTransferOffers } from "@/entities/app-transfers/queries";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { OfferCard } from "@/features/app-transfers/OfferCard";
import { OfferRow } from "@/features/app-transfers/OfferRow";
import { transferErrorText, transferOfferRole } from "@/features/app-transfers/texts";
import { offers } from "@/shared/config/contours";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { homePath, marketTransfersPath } from "@/shared/lib/routes/paths";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { EmptyState } from "@/shared/ui/EmptyState";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { ShowMoreButton } from "@/shared/ui/ShowMoreButton";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";
import { Tabs, TabsContent, TabsList, TabsTrigger } from "@/shared/ui/Tabs";
import { MarketFrame } from "../market/MarketFrame";

const COLUMN_CLASS = "mx-auto flex max-w-[680px] flex-col gap-4 px-5 py-5 max-md:px-3";

/** Apps that change hands: all offers, or the one that the address names. */
export default function AppTransfersPage() {
  const { t } = useI18n();
  const offerId = normalizeWireId(useParams().offerId);
  if (!offers("apps")) return <Navigate replace to={homePath()} />;
  const above = offerId ? { label: t("Все передачи"), path: marketTransfersPath() } : undefined;
  return (
    <MarketFrame title={t("Передачи")} isInside above={above}>
      {offerId ? <OneOffer offerId={offerId} /> : <AllOffers />}
    </MarketFrame>
  );
}

function OneOffer({ offerId }: { offerId: string }) {
  const { t } = useI18n();
  const viewerId = useViewerIn(useActiveWorkspaceId());
  const { data: offer, error, refetch } = useTransferOffer(offerId);
  if (offer) {
    return (
      <div className={COLUMN_CLASS}>
        <OfferCard key={offer.id} offer={offer} role={transferOfferRole(offer, viewerId) ?? "receiver"} />
      </div>
    );
  }
  return error ? (
    <LoadErrorState
      title={t("Не удалось открыть предложение")}
      description={transferErrorText(error, t("Попробуйте ещё раз"))}
      onRetry={() => void refetch()}
      className="h-full"
    />
  ) : (
    <Waiting />
  );
}

const TABS = [
  { direction: "incoming", label: "Мне" },
  { direction: "outgoing", label: "От меня" },
] as const;

function AllOffers() {
  const { t } = useI18n();
  const [direction, setDirection] = useState<OfferDirection>("incoming");
  return (
    <Tabs value={direction} onValueChange={setDirection} className={COLUMN_CLASS}>
      <TabsList>
        {TABS.map((tab) => (
          <TabsTrigger
            key={tab.direction}
            value={tab.direction}
            className="relative px-4 max-md:after:absolute max-md:after:-inset-y-2 max-md:after:inset-x-0"
          >
            {t(tab.label)}
          </TabsTrigger>
        ))}
      </TabsList>
      <TabsContent value={direction}>
        <OfferList key={direction} direction={direction} />
      </TabsContent>
    </Tabs>
  );
}

function OfferList({ direction }: { direction: OfferDirection }) {
  const { t } = useI18n();
  const list = useTransferOffers(direction);
  const { offers, isPending, error, refetch } = list;
  const role = direction === "incoming" ? "receiver" : "giver";
  const closed = offers.filter(({ state }) => state !== "PENDING");
  if (isPending) return <Waiting />;
  if (error && offers.length === 0) {
    return (
      <LoadErrorState
        title={t("Не удалось загрузить передачи")}
        description={transferErrorText(error, t("Попробуйте ещё раз"))}
        onRetry={() => void refetch()}
      />
    );
  }
  if (offers.length === 0) {
    return (
      <EmptyState
        icon={ArrowLeftRight}
        title={direction === "incoming" ? t("Вам ничего не предлагали") : t("Вы ничего не предлагали")}
      />
    );
  }
  return (
    <div className="flex flex-col gap-4">
      {offers
        .filter(({ state }) => state === "PENDING")
        .map((offer) => (
          <OfferCard key={offer.id} offer={offer} role={role} />
        ))}
      {closed.length > 0 && (
        <div className="rounded-2xl bg-card p-2 shadow-card">
          {closed.map((offer) => (
            <OfferRow key={offer.id} offer={offer} role={role} />
          ))}
        </div>
      )}
      <ShowMoreButton list={list} variant="secondary" />
    </div>
  );
}

const Waiting = () => (
  <div aria-busy className={COLUMN_CLASS}>
    <Skeleton className="h-52 rounded-2xl" />
  </div>
);
