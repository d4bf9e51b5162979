import { useLocation } from "react-router";
import { offers } from "@/shared/config/contours";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { readAccessToken } from "@/shared/lib/storage/accessToken";
import { ProductWordmark } from "@/shared/ui/ProductWordmark";
import { routeSkeletonKind, WorkspaceRouteSkeleton } from "@/widgets/workspace-layout/WorkspaceRouteSkeleton";

/** In place of a page while it isn't known yet what it may show, or while its code loads. */
export function StartPlaceholder({ text }: { text?: string }) {
  const { t } = useI18n();
  const kind = routeSkeletonKind(useLocation().pathname);
  // Whoever isn't signed in is on the way to another page.
  if (kind && offers("folders") && readAccessToken()) return <WorkspaceRouteSkeleton kind={kind} />;
  return (
    <div
      // The first page is still to come: the start isn't over.
      data-slot="skeleton"
      role="status"
      aria-label={text ?? t("Загрузка")}
      className="flex h-full min-h-dvh flex-col items-center justify-center gap-3 text-muted-foreground text-sm"
    >
      <ProductWordmark size="lg" />
      {text}
    </div>
  );
}
