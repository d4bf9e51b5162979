import { useEffect } from "react";
import { useI18n } from "../i18n/useI18n";
import { appToast } from "../toast";
import { callMedia } from "./callMedia";
import { parseParticipantIdentity } from "./identities";

/** Anybody in the call may ask for silence. The user is told who did. */
export function useRemoteMuteRequests(isEnabled: boolean): void {
  const { t } = useI18n();
  useEffect(() => {
    if (!isEnabled) return;
    return callMedia.setOnMuteRequested(({ from }) => {
      const { room } = callMedia;
      if (!room?.localParticipant.isMicrophoneEnabled) return;
      void callMedia.setMicrophoneEnabled(false);
      const name = room.remoteParticipants.get(from)?.name || parseParticipantIdentity(from).name;
      appToast.info(t("call.moderation.mutedBy", { name }));
    });
  }, [isEnabled, t]);
}
