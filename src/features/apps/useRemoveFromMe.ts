import { useRemoveFromMeMutation } from "@/entities/apps/mutations";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { appsErrorText } from "@/entities/apps/texts";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";

interface RemoveFromMe {
  removeFromMe(installationId: string): void;
  isPending: boolean;
}

/** Takes an app that somebody has shared out of the viewer's own list. */
export function useRemoveFromMe({
  onRemoved,
}: {
  onRemoved?(installationId: string): void;
} = {}): RemoveFromMe {
  const viewerId = useViewerUuid();
  const { mutate, isPending } = useRemoveFromMeMutation({
    onSuccess(_users, { appId }) {
      useOpenAppStore.getState().close(appId);
      onRemoved?.(appId);
    },
    onError: (error) =>
      appToast.error(appsErrorText(error, translate("Не удалось изменить доступ — попробуйте ещё раз"))),
  });
  return {
    removeFromMe(appId) {
      if (viewerId) mutate({ appId, userId: viewerId });
    },
    isPending,
  };
}
