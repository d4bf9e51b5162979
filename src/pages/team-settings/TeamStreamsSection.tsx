import { useMutation, useQueryClient } from "@tanstack/react-query";
import { Settings } from "lucide-react";
import { useNavigate } from "react-router";
import { updateStream } from "@/entities/streams/api";
import { streamCache } from "@/entities/streams/cache";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { useStreamDeleteRequestStore } from "@/features/stream-removal/removalRequests";
import { isAbortError } from "@/shared/lib/async/abort";
import { noLineText } from "@/shared/lib/http/failureText";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import { newStreamPath, streamSettingsPath } from "@/shared/lib/routes/paths";
import { appToast } from "@/shared/lib/toast";
import { SettingsCard, SettingsSection } from "@/shared/ui/settings/SettingsCard";
import { SettingsListAddButton, SettingsListRemoveButton } from "@/shared/ui/settings/SettingsList";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { SortableSettingsList, SortableSettingsRow } from "@/widgets/stream-settings/SortableSettingsList";

const selectStreams = ({ streams }: TeamOverviewSnapshot) =>
  streams
    .filter(({ isSystem }) => !isSystem)
    .sort((one, other) => one.position - other.position)
    .map(({ id, title }) => ({ id, title }));

export function TeamStreamsSection({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const streams = useTeamOverviewSelect(teamId, selectStreams).data ?? [];
  const ids = streams.map(({ id }) => id);
  const reorder = useReorderStreams(teamId);
  const move = (id: string, targetId: string) => {
    const rest = ids.filter((other) => other !== id);
    reorder(rest.toSpliced(ids.indexOf(targetId), 0, id));
  };
  return (
    <SettingsCard>
      <SettingsSection id="teamStreams" title={t("Команды")} subtitle={t("Рабочие пространства вашей тимы")}>
        <SortableSettingsList ids={ids} onMove={move}>
          {streams.map(({ id, title: name }) => (
            <SortableSettingsRow key={id} id={id} handleLabel={t("Переместить команду")} isDimmed={false}>
              <span className="min-w-0 flex-1 self-center truncate text-sm">{name}</span>
              <TooltipIconButton
                tooltip={t("Настройки команды {{name}}", { name })}
                size="icon-sm"
                onClick={() => void navigate(streamSettingsPath(id))}
                className="text-muted-foreground max-md:size-touch"
              >
                <Settings />
              </TooltipIconButton>
              <SettingsListRemoveButton
                label={t("Удалить команду {{name}}", { name })}
                onClick={() =>
                  useStreamDeleteRequestStore.getState().request({ teamId, streamId: id, streamName: name })
                }
              />
            </SortableSettingsRow>
          ))}
        </SortableSettingsList>
        <SettingsListAddButton onClick={() => void navigate(newStreamPath())}>
          {t("Добавить команду")}
        </SettingsListAddButton>
      </SettingsSection>
    </SettingsCard>
  );
}

/** Takes the ids of all streams in their new order. */
function useReorderStreams(teamId: string): (ids: string[]) => void {
  const { t } = useI18n();
  const client = useQueryClient();
  const place = (positions: ReadonlyMap<string, number>) =>
    streamCache.applyListUpdate(client, teamId, (streams) =>
      streams.map((stream) => ({ ...stream, position: positions.get(stream.id) ?? stream.position })),
    );
  const { mutate } = useMutation({
    ...OWN_ERROR_MUTATION,
    // Two orders at once would end as a mixture.
    scope: { id: `stream-order ${teamId}` },
    mutationFn: (ids: string[]) =>
      Promise.all(ids.map((id, position) => updateStream(teamId, id, { position }))),
    onMutate(ids) {
      teamOverviewCache.postponeLoad(client, { teamId });
      const before = streamCache.snapshotList(client, teamId) ?? [];
      place(new Map(ids.map((id, position) => [id, position])));
      return new Map(before.map(({ id, position }) => [id, position]));
    },
    onError(error, _, before) {
      if (before) place(before);
      if (!isAbortError(error)) appToast.error(noLineText(error) ?? t("Не удалось изменить порядок команд"));
    },
    // Some may have been saved also when others failed.
    onSettled: () => teamOverviewCache.refetchSoon(client, { teamId }),
  });
  return mutate;
}
