/*
 * Lets one switch sound recording and the automation of a bridge's calls, saving each change on
 * its own. Both kinds of change go through one mutation, and `patchOf` turns each into two forms:
 * fields for the request and fields for the cached record. The cache gets the expected bridge
 * first, then the service's answer, or the former bridge again if the request fails. The controls
 * are disabled while a change is pending, so that two don't overlap.
 */
import { useQueryClient } from "@tanstack/react-query";
import { Phone } from "lucide-react";
import { patchBridge } from "@/entities/bridges/api";
import { bridgeCache } from "@/entities/bridges/cache";
import type { Bridge } from "@/entities/bridges/records";
import { readCallAutomation } from "@/entities/call-settings/automation";
import { useTeamMutation } from "@/entities/teams/useTeamMutation";
import {
  type CallAutomationChange,
  CallAutomationControls,
} from "@/features/call-settings/CallAutomationControls";
import { callSettingsPatch } from "@/features/call-settings/callSettingsPatch";
import { transcriptionErrorText } from "@/features/call-settings/transcriptionTexts";
import { useTranscriptionModels } from "@/features/call-settings/useTranscriptionModels";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { PanelSectionHeader } from "@/shared/ui/PanelSectionHeader";
import { SwitchRow } from "@/shared/ui/settings/SwitchRow";

/**
 * The two kinds are told apart by the presence of the key `isAudioRecording`, so an automation
 * change must not carry it.
 */
type Change = CallAutomationChange | { isAudioRecording: boolean };

/** What happens by itself in the calls with people outside. */
export function BridgeCallsSection({ teamId, bridge }: { teamId: string; bridge: Bridge }) {
  const { t } = useI18n();
  const models = useTranscriptionModels(teamId);
  const { change, isPending } = useCallSettingsChange(bridge);
  const value = readCallAutomation(bridge);
  // Only undefined means that video recording isn't known for this bridge; with false the section
  // is still shown.
  if (!models.isAvailable || !value || bridge.isCallVideoRecording === undefined) return null;
  return (
    <section aria-label={t("Звонки")}>
      <PanelSectionHeader icon={Phone} title={t("Звонки")} />
      <div className="-mx-2">
        <SwitchRow
          label={t("Записывать звук звонков")}
          checked={bridge.isCallRecording ?? false}
          disabled={isPending}
          onCheckedChange={(isAudioRecording) => change({ isAudioRecording })}
        />
        <CallAutomationControls
          value={value}
          models={models}
          onChange={change}
          disabled={isPending}
          presentation="row"
        />
      </div>
    </section>
  );
}

/** Shown at once. */
function useCallSettingsChange(bridge: Bridge) {
  const { id } = bridge;
  const client = useQueryClient();
  // `before` travels with the change because the cache already holds the expected bridge when
  // `recover` runs, and the way back needs the record as it was.
  const { mutate, isPending } = useTeamMutation({
    expect: (_, { before, change }: { before: Bridge; change: Change }) =>
      bridgeCache.setBridge(client, { ...before, ...patchOf(change).fields }),
    run: ({ teamId }, { change }) => patchBridge(teamId, id, { callSettings: patchOf(change).wire }),
    // The answer replaces the whole record, not just the changed field.
    apply: (_, changed) => bridgeCache.setBridge(client, changed),
    // The old record is put back before the refetch, so the switch returns without waiting for the
    // network.
    recover(_, { before }) {
      bridgeCache.setBridge(client, before);
      // Others may have changed something meanwhile.
      void bridgeCache.refetchBridgeNow(client, id);
    },
    onError: (error) => appToast.error(transcriptionErrorText(error, "Не удалось сохранить настройки")),
  });
  return { change: (change: Change) => mutate({ before: bridge, change }), isPending };
}

/**
 * `{ isAudioRecording: true }` gives `is_call_recording: true` to send and `isCallRecording: true`
 * for the cache. Both must describe the same setting, or the control would jump when the answer
 * arrives.
 */
const patchOf = (change: Change) =>
  "isAudioRecording" in change
    ? {
        wire: { is_call_recording: change.isAudioRecording },
        fields: { isCallRecording: change.isAudioRecording },
      }
    : callSettingsPatch(change);
