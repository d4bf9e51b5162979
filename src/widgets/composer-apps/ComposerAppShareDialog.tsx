import { useQueryClient } from "@tanstack/react-query";
import { LayoutGrid, LoaderCircle } from "lucide-react";
import { useState } from "react";
import { createShareLink, type ShareTarget } from "@/entities/apps/api";
import { installedAppsCache } from "@/entities/apps/cache";
import { buildAppShareCardText } from "@/entities/apps/shareCards";
import { appsErrorText } from "@/entities/apps/texts";
import { activeTeam } from "@/entities/teams/useTeamMutation";
import { canShareByLink, type InstalledAppTile } from "@/features/apps/tiles";
import { useInstalledAppTiles } from "@/features/apps/useInstalledAppTiles";
import { backToWriting } from "@/shared/lib/hotkeys/goOnWriting";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from "@/shared/ui/Dialog";
import { EmptyState } from "@/shared/ui/EmptyState";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { AppsGridSkeleton } from "@/shared/ui/placeholders/AppsGridSkeleton";

interface ComposerAppShareDialogProps {
  isOpen: boolean;
  target: ShareTarget;
  /** Sends the card into the conversation. */
  onSend: (text: string) => void;
  onClose: () => void;
}

/** Lets the people of the open conversation use an installed app. */
export function ComposerAppShareDialog({ isOpen, onClose, ...sharing }: ComposerAppShareDialogProps) {
  const { t } = useI18n();
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <DialogContent finalFocus={backToWriting} className="max-h-[min(560px,calc(100dvh-2rem))]">
        <DialogHeader>
          <DialogTitle>{t("Поделиться приложением")}</DialogTitle>
          <DialogDescription>
            {t(
              "Участники получат доступ сами — кнопкой в сообщении. Выход из чата или команды снимает доступ.",
            )}
          </DialogDescription>
        </DialogHeader>
        <ShareableApps {...sharing} onClose={onClose} />
      </DialogContent>
    </Dialog>
  );
}

function ShareableApps({ target, onSend, onClose }: Omit<ComposerAppShareDialogProps, "isOpen">) {
  const { t } = useI18n();
  const client = useQueryClient();
  const { groups, isLoading, error, refetch } = useInstalledAppTiles();
  const [pendingId, setPendingId] = useState<string | null>(null);
  const tiles = [...groups.mine, ...groups.shared].filter(canShareByLink);

  async function share({ id, name, app }: InstalledAppTile) {
    setPendingId(id);
    try {
      const { key } = await createShareLink(activeTeam(), id, target);
      void client.invalidateQueries({ queryKey: installedAppsCache.keys.shareLinks(id) });
      const { description, appGlobalId } = app;
      onSend(buildAppShareCardText({ name, key, description, appGlobalId }));
      onClose();
    } catch (error) {
      appToast.error(appsErrorText(error, t("Не удалось поделиться приложением")));
    } finally {
      setPendingId(null);
    }
  }

  if (isLoading) return <AppsGridSkeleton />;
  if (error && tiles.length === 0) {
    return (
      <LoadErrorState title={appsErrorText(error, t("Не удалось загрузить приложения"))} onRetry={refetch} />
    );
  }
  if (tiles.length === 0) {
    return <EmptyState compact icon={LayoutGrid} title={t("Нет приложений, которыми можно поделиться")} />;
  }
  return (
    <ul className="-mx-2 space-y-0.5">
      {tiles.map((tile) => (
        <li key={tile.id}>
          <button
            type="button"
            disabled={pendingId !== null}
            className="flex w-full items-center gap-2.5 rounded-lg px-2 py-1.5 text-left outline-none hover:bg-accent focus-visible:focus-ring disabled:opacity-60"
            onClick={() => void share(tile)}
          >
            <AppAvatar
              appId={tile.app.appGlobalId ?? tile.id}
              avatarUrl={tile.avatarUrl}
              fallbackName={tile.name}
              className="size-9 rounded-lg"
              iconClassName="text-xs"
            />
            <span className="min-w-0 flex-1 truncate">{tile.name}</span>
            {pendingId === tile.id && <LoaderCircle aria-hidden className="size-4 animate-spin" />}
          </button>
        </li>
      ))}
    </ul>
  );
}
