import { useQuery, useQueryClient } from "@tanstack/react-query";
import { createInviteKey, deleteInviteKey, type InvitePlace, listInviteKeys } from "@/entities/invites/api";
import { buildInviteUrl, type InviteKey } from "@/entities/invites/records";
import { emitOnboardingEvent } from "@/entities/onboarding/store";
import { copyWithToast } from "@/shared/lib/copyWithToast";
import { ApiError } from "@/shared/lib/http/ApiError";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isAccessDeniedError } from "@/shared/lib/session/errors";
import { retryOnceUnlessFatal } from "@/shared/lib/session/queryPolicies";
import { appToast } from "@/shared/lib/toast";
import { isObject } from "@/shared/lib/wire/fields";
import type { InviteLink } from "./InviteLinksList";
import { placeLinksKey } from "./revokeAfterRemoval";

export interface InviteLinks {
  items: InviteLink[];
  error: string | null;
  /** The viewer may not invite here, so nothing of it is shown. */
  forbidden: boolean;
  onRetry: () => void;
  onGenerate: () => Promise<void>;
  onDelete: (key: string) => Promise<void>;
  onCopy: (url: string) => Promise<void>;
}

/** The links that let people into a stream or a group chat. `place` is null where there are none to show. */
export function useInviteLinks(place: InvitePlace | null): InviteLinks {
  const { t } = useI18n();
  const client = useQueryClient();
  const queryKey = placeLinksKey(place);
  const { data, error, refetch } = useQuery({
    queryKey,
    queryFn: ({ signal }) => (place ? listInviteKeys(place, signal) : []),
    enabled: place !== null,
    retry: (failureCount, error) => !isAccessDeniedError(error) && retryOnceUnlessFatal(failureCount, error),
  });
  const forbidden = isAccessDeniedError(error);

  return {
    items: place
      ? (data ?? []).map(({ key }) => ({ key, url: buildInviteUrl(place.kind, key, place.resourceId) }))
      : [],
    error: error && !forbidden ? t("Не удалось загрузить ссылки-приглашения") : null,
    forbidden,
    onRetry: () => void refetch(),

    async onGenerate() {
      if (!place) return;
      try {
        await createInviteKey(place);
        await refetch();
      } catch (error) {
        logFailure("Failed to generate invite link", error);
        const isOldChat = extractErrorCode(error) === "NOT_GROUP_CHAT";
        appToast.error(
          isOldChat
            ? t("Этот чат ещё переводится в новый вид — попробуйте позже.")
            : t("Не удалось сгенерировать ссылку приглашения"),
        );
      }
    },

    async onDelete(key) {
      if (!place) return;
      try {
        await deleteInviteKey(place, key);
      } catch (error) {
        // Somebody else may have taken it back already.
        if (!(error instanceof ApiError && error.status === 404)) {
          logFailure("Failed to delete invite link", error);
          appToast.error(t("Не удалось удалить ссылку приглашения"));
          return;
        }
      }
      client.setQueryData<InviteKey[]>(queryKey, (keys) => keys?.filter((other) => other.key !== key));
    },

    async onCopy(url) {
      const isCopied = await copyWithToast(url, t("Ссылка скопирована"), t("Не удалось скопировать ссылку"));
      if (isCopied && place?.kind === "chat") emitOnboardingEvent(place.teamId, "invite_copied");
    },
  };
}

/** Neither the answer nor its address: they hold the key. */
function logFailure(what: string, error: unknown): void {
  const { name, status, errorCode } = isObject(error) ? error : {};
  console.error(what, { name, status, errorCode });
}
