import { useNavigate } from "react-router";
import { useStreamAccess } from "@/entities/streams/access";
import { useNewGroupChatDialogStore } from "@/features/new-chat/dialogStores";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { agentsPath } from "@/shared/lib/routes/agentPaths";
import { newChannelPath } from "@/shared/lib/routes/channelPaths";
import { newStreamPath } from "@/shared/lib/routes/paths";

export interface CreateAction {
  label: string;
  run(): void;
}

/** What the viewer can add to each section. */
export function useCreateActions(teamId: string | null, onNavigate?: () => void) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const { isTeamAdmin } = useStreamAccess(teamId, null);
  const action = (label: string, start: () => void): CreateAction => ({
    label,
    run() {
      start();
      onNavigate?.();
    },
  });
  const leadTo = (label: string, path: string) =>
    isTeamAdmin ? action(label, () => void navigate(path)) : undefined;
  return {
    room: action(t("Новый групповой чат"), () => {
      if (teamId) useNewGroupChatDialogStore.getState().open(teamId);
    }),
    stream: leadTo(t("Новая команда"), newStreamPath()),
    // Agents are taken from a catalog, which stands with those that are there.
    agent: leadTo(t("Новый агент"), agentsPath()),
    channel: leadTo(t("Новый канал"), newChannelPath()),
  };
}
