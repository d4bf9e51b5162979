import { useMutation, useQueryClient } from "@tanstack/react-query";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { deleteTeam, revokeTeamMember } from "@/entities/teams/settingsApi";
import { useTeamsStore } from "@/entities/teams/store";
import { isAbortError } from "@/shared/lib/async/abort";
import { ApiError } from "@/shared/lib/http/ApiError";
import { failureText } from "@/shared/lib/http/failureText";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import { appToast } from "@/shared/lib/toast";
import { asRecord, asText } from "@/shared/lib/wire/fields";
import type { PersonId } from "@/shared/lib/wire/ids";
import { DestructiveConfirmDialog } from "@/shared/ui/dialogs/DestructiveConfirmDialog";
import { ownRemovals, type TeamRemovalTarget } from "./useTeamRemoval";

const WORDS = {
  leave: {
    title: "Покинуть «{{name}}»?",
    description:
      "Вы перестанете быть участником тимы. Ваши сообщения, события и изменения сохранятся, но доступ к ним будет потерян. Действие необратимо.",
    confirm: "Покинуть",
    running: "Покидаем…",
    done: "Вы покинули тиму",
    failed: "Не удалось покинуть тиму",
  },
  delete: {
    title: "Удалить «{{name}}»?",
    description: "Тима и всё её содержимое будут удалены безвозвратно. Действие нельзя отменить.",
    confirm: "Удалить",
    running: "Удаляем…",
    done: "Тима удалена",
    failed: "Не удалось удалить тиму",
  },
};

interface TeamRemovalDialogProps {
  target: TeamRemovalTarget | null;
  viewerId: PersonId;
  onClose: () => void;
  /** Before another workspace takes the place of this one. */
  onSuccess?: () => void;
}

export function TeamRemovalDialog({ target, ...rest }: TeamRemovalDialogProps) {
  if (!target) return null;
  return <RemovalQuestion key={`${target.team.id} ${target.mode}`} target={target} {...rest} />;
}

function RemovalQuestion({
  target: { team, mode },
  viewerId,
  onClose,
  onSuccess,
}: TeamRemovalDialogProps & { target: TeamRemovalTarget }) {
  const { t } = useI18n();
  const client = useQueryClient();
  const words = WORDS[mode];
  const { mutate, isPending, error } = useMutation({
    ...OWN_ERROR_MUTATION,
    onMutate: () => void ownRemovals.add(team.id),
    onError: () => void ownRemovals.delete(team.id),
    mutationFn: () => (mode === "delete" ? deleteTeam(team.id) : revokeTeamMember(team.id, viewerId)),
    onSuccess() {
      onSuccess?.();
      onClose();
      const { remove, init } = useTeamsStore.getState();
      remove(team.id);
      teamOverviewCache.refetchSoon(client, { teamId: team.id });
      appToast.success(t(words.done));
      // The store keeps its error.
      init(true).catch(() => {});
    },
  });
  return (
    <DestructiveConfirmDialog
      open
      title={t(words.title, { name: team.name })}
      description={t(words.description)}
      confirmLabel={t(words.confirm)}
      pendingLabel={t(words.running)}
      isPending={isPending}
      error={error && !isPending && !isAbortError(error) ? removalErrorText(error, t(words.failed)) : null}
      onConfirm={mutate}
      onClose={onClose}
    />
  );
}

function removalErrorText(error: Error, fallback: string): string {
  const body = error instanceof ApiError ? asRecord(error.body) : null;
  return asText(asRecord(body?.error)?.message)?.trim() || failureText(error, fallback);
}
