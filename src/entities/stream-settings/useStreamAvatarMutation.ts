import { useMutation, useQueryClient } from "@tanstack/react-query";
import { updateStreamAvatar } from "@/entities/streams/api";
import { streamCache } from "@/entities/streams/cache";
import { isAbortError } from "@/shared/lib/async/abort";
import { translate } from "@/shared/lib/i18n/translate";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import { safeMediaUrl } from "@/shared/lib/safeUrl";
import { appToast } from "@/shared/lib/toast";
import { streamAvatarErrorText } from "./texts";

interface AvatarChange {
  streamId: string;
  /** Null takes the picture away. */
  file: File | null;
}

/** Tells a failure itself; `change` says whether it worked. */
export function useStreamAvatarMutation(teamId: string) {
  const client = useQueryClient();
  const { mutateAsync, isPending } = useMutation({
    ...OWN_ERROR_MUTATION,
    mutationFn: ({ streamId, file }: AvatarChange) =>
      updateStreamAvatar(teamId, streamId, file ? { file } : { remove: true }),
    onSuccess({ avatarUrl }, { streamId }) {
      streamCache.applyStreamPatch(client, { teamId, streamId }, { avatarUrl: safeMediaUrl(avatarUrl) });
    },
    onError(error, { file }) {
      if (isAbortError(error)) return;
      const fallback = file ? "Не удалось обновить аватарку команды" : "Не удалось удалить аватарку команды";
      appToast.error(streamAvatarErrorText(error, translate(fallback)));
    },
  });
  const change = (wanted: AvatarChange): Promise<boolean> =>
    mutateAsync(wanted).then(
      () => true,
      () => false,
    );
  return { change, isPending };
}
