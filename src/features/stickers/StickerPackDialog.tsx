/*
 * Shows one sticker pack, asked for by id or by short name, with its stickers and the actions open
 * to the viewer. The query feeds everything: its data fills the title, description, grid and
 * footer, and until there is data its error picks what stands in the body. Installing and removing
 * go through mutations that rewrite the cached pack, so the dialog follows without state of its
 * own.
 */
import { Link, Sticker } from "lucide-react";
import type { ReactNode } from "react";
import { selectTeamMember, teamMembersStore } from "@/entities/team-overview/membersStore";
import { isFeatureEnabled } from "@/shared/config/build";
import { getPublicOrigin } from "@/shared/config/publicOrigin";
import { copyWithToast } from "@/shared/lib/copyWithToast";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "@/shared/ui/Dialog";
import { EmptyState } from "@/shared/ui/EmptyState";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { isStickerApiUnavailable, isStickerPackNotFound } from "./api";
import { useStickerPackMutations } from "./mutations";
import { useStickerPack } from "./queries";
import { packAction, packReviewLabel, type StickerPack, type StickerPackRequest } from "./records";
import { PackStickers, StickersLoading } from "./StickerGrid";

interface StickerPackDialogProps {
  request: StickerPackRequest;
  onClose: () => void;
}

/**
 * Shared by the real grid and its placeholders, so the columns stay put when the stickers arrive.
 * Ten placeholders make two rows of five.
 */
const GRID_CLASS = "grid-cols-5";
const LOADING_COUNT = 10;

export default function StickerPackDialog({ request, onClose }: StickerPackDialogProps) {
  const { t } = useI18n();
  const { data: pack, error, refetch } = useStickerPack(request);

  // A loaded pack comes before any error, so a refetch that fails in the background leaves the
  // stickers on screen.
  function drawBody(): ReactNode {
    if (pack) {
      return (
        <div className="-mx-2 min-h-0 overflow-y-auto overscroll-contain px-2">
          <PackStickers pack={pack} loadingCount={LOADING_COUNT} className={GRID_CLASS} />
        </div>
      );
    }
    // This answer and the next have to be told apart before the general error below, which would
    // offer a retry that can't help here.
    if (isStickerPackNotFound(error)) {
      return <EmptyState icon={Sticker} title={t("Пак удалён или ещё не опубликован")} />;
    }
    if (isStickerApiUnavailable(error)) {
      return <EmptyState icon={Sticker} title={t("Стикеры пока недоступны на этом сервере")} />;
    }
    if (error) return <LoadErrorState title={t("Не удалось открыть пак")} onRetry={() => void refetch()} />;
    return <StickersLoading label={t("Загружаем пак")} count={LOADING_COUNT} className={GRID_CLASS} />;
  }

  // The dialog is open for as long as it is mounted. Closing only tells the owner, who unmounts it
  // by clearing the request.
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DialogContent className="flex max-h-[min(600px,calc(100dvh-2rem))] flex-col sm:max-w-md">
        <DialogHeader>
          <DialogTitle>{pack ? pack.title : t("Пак стикеров")}</DialogTitle>
          {pack && <PackDescription pack={pack} />}
        </DialogHeader>
        {drawBody()}
        {pack && <PackActions pack={pack} />}
      </DialogContent>
    </Dialog>
  );
}

function PackDescription({ pack }: { pack: StickerPack }) {
  const { t } = useI18n();
  const { authorUserId, stickersCount, isAuthor, isBlocked, review } = pack;
  // Gives a falsy value when the pack names no author or the member isn't known; the join below
  // then leaves the name out along with its separator.
  const author = teamMembersStore((members) => authorUserId && selectTeamMember(members, authorUserId)?.name);
  // The review's state is worded for the author alone. Where this label is present it also
  // replaces the general line about a blocked pack, so the author isn't told twice.
  const reviewLabel = isAuthor && review ? packReviewLabel(review) : null;
  return (
    <>
      <DialogDescription>
        {[author, t("{{count}} стикер", { count: stickersCount }), reviewLabel].filter(Boolean).join(" · ")}
      </DialogDescription>
      {review?.reason && <p className="text-destructive text-xs">{review.reason}</p>}
      {isBlocked && !reviewLabel && (
        <p className="text-destructive text-xs">{t("Пак заблокирован — добавить его нельзя")}</p>
      )}
    </>
  );
}

function PackActions({ pack }: { pack: StickerPack }) {
  const { t } = useI18n();
  const { install, uninstall } = useStickerPackMutations();
  const action = packAction(pack);
  const hasLink = isFeatureEnabled("sticker-pack-links");
  // With neither an action nor a link there would be an empty footer, so nothing is drawn. With
  // links switched on the footer stays even for a pack that can't be added or removed.
  if (!action && !hasLink) return null;

  function copyLink() {
    // The short name becomes one path segment, so it is encoded: a slash or question mark in it
    // would otherwise change the address.
    const link = `${getPublicOrigin()}/stickers/${encodeURIComponent(pack.shortName)}`;
    void copyWithToast(link, t("Ссылка скопирована"));
  }
  return (
    <DialogFooter>
      {hasLink && (
        <Button variant="ghost" onClick={copyLink}>
          <Link aria-hidden />
          {t("Скопировать ссылку")}
        </Button>
      )}
      {action === "install" && (
        <Button disabled={install.isPending} onClick={() => install.mutate(pack)}>
          {t("Добавить {{count}} стикер", { count: pack.stickersCount })}
        </Button>
      )}
      {action === "uninstall" && (
        <Button variant="outline" disabled={uninstall.isPending} onClick={() => uninstall.mutate(pack)}>
          {t("Убрать пак")}
        </Button>
      )}
    </DialogFooter>
  );
}
