import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { updateCurrentUser } from "@/entities/users/api";
import { useViewerStore, useViewerUuid } from "@/entities/users/viewerStore";
import { offers } from "@/shared/config/contours";
import { translate } from "@/shared/lib/i18n/translate";
import { askNowAndThen } from "@/shared/lib/page-lifecycle/askNowAndThen";
import { readTab, writeTab } from "@/shared/lib/storage/tabStore";

const DISPLAY_NAME_SAVED_TTL_MS = 120_000;

const savedKey = (userId: string) => `qlo.display-name-saved.${userId}`;

/** For so long the overview may still ask for the name that was given. */
export function wasDisplayNameSavedRecently(userId: string | null): boolean {
  const savedAt = Number(userId && readTab(savedKey(userId)));
  return savedAt > 0 && Date.now() - savedAt < DISPLAY_NAME_SAVED_TTL_MS;
}

export function markDisplayNameSaved(userId: string | null): void {
  if (userId) writeTab(savedKey(userId), String(Date.now()));
}

const selectNameRequired = ({ nameRequired }: TeamOverviewSnapshot) => nameRequired;

/**
 * Whether the user has to say who he is before he goes on. The sign-in has asked already, unless it led into another
 * region or was left at that question.
 */
export function useDisplayNameConfirmation(teamId: string | null) {
  const client = useQueryClient();
  const viewerId = useViewerUuid();
  const isWanted = offers("onboarding") && teamId !== null;
  const { data: isRequired = false, refetch } = useTeamOverviewSelect(teamId, selectNameRequired);
  const [isConfirmed, setConfirmed] = useState(false);
  const [submitting, setSubmitting] = useState(false);
  const [errorMessage, setErrorMessage] = useState<string | null>(null);

  // The overview may be one that was kept from the last visit.
  const isInDoubt = isWanted && isRequired && !isConfirmed;
  useEffect(() => {
    if (isInDoubt) void refetch().then(({ isSuccess, data }) => setConfirmed(isSuccess && data));
  }, [isInDoubt, refetch]);

  const isOpen = isWanted && isRequired && isConfirmed && !wasDisplayNameSavedRecently(viewerId);
  // He may answer in another tab, or on his phone.
  useEffect(() => (isOpen ? askNowAndThen(refetch) : undefined), [isOpen, refetch]);

  return {
    isOpen,
    submitting,
    errorMessage,
    async onSubmit(name: string) {
      setSubmitting(true);
      setErrorMessage(null);
      try {
        await updateCurrentUser({ name });
        markDisplayNameSaved(viewerId);
        useViewerStore.getState().setName(name);
        if (teamId) teamOverviewCache.refetchSoon(client, { teamId });
      } catch {
        setErrorMessage(translate("Не удалось сохранить имя — попробуйте ещё раз"));
      } finally {
        setSubmitting(false);
      }
    },
  };
}
