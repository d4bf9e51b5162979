import { setBridgeMutedUntil } from "@/entities/bridges/api";
import { applyBridgeMuted } from "@/entities/bridges/userEvents";
import { useTeamMutation } from "@/entities/teams/useTeamMutation";
import { noLineText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";

/** Silences all dialogs of a bridge until then; null gives them their sound back. */
export const useBridgeMute = (bridgeId: string) =>
  useTeamMutation({
    run: ({ teamId }, until: number | null) => setBridgeMutedUntil(teamId, bridgeId, until),
    apply: (place, until) => applyBridgeMuted(place, { bridgeId, mutedUntil: until }),
    onError: (error) => appToast.error(noLineText(error) ?? translate("Не удалось изменить уведомления")),
  });
