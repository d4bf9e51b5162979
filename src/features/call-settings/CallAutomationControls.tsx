/*
 * Draws the settings for what calls do by themselves: a switch for video recording, one for
 * transcription, and the picker of the transcription model. It keeps no state of its own: the
 * values come in through props, and each control reports just the field it changes. The caller has
 * to merge that field into the whole and pass the result back, or the controls go on showing the
 * old value.
 */
import type { CallAutomation } from "@/entities/call-settings/automation";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { SwitchRow } from "@/shared/ui/settings/SwitchRow";
import { TranscriptionModelPicker } from "./TranscriptionModelPicker";
import type { useTranscriptionModels } from "./useTranscriptionModels";

/** One setting at a time. */
export type CallAutomationChange =
  | Pick<CallAutomation, "isVideoRecording">
  | Pick<CallAutomation, "isTranscription">
  | Pick<CallAutomation, "transcription">;

interface CallAutomationControlsProps {
  value: CallAutomation;
  /**
   * Taken whole from the hook, so the caller loads the models and this component only passes the
   * catalog on.
   */
  models: ReturnType<typeof useTranscriptionModels>;
  onChange: (change: CallAutomationChange) => void;
  disabled?: boolean;
  /**
   * Reaches only the picker, the switches look the same in both. With "row" the picker gets no
   * label, as it then puts its own title inside.
   */
  presentation?: "field" | "row";
}

/** What happens by itself in the calls of a chat or a stream. */
export function CallAutomationControls({
  value,
  models: { catalog, isCatalogUnavailable },
  onChange,
  disabled,
  presentation,
}: CallAutomationControlsProps) {
  const { t } = useI18n();
  return (
    <>
      {/* No longer offered, but whoever has it can switch it off. */}
      {value.isVideoRecording && (
        <SwitchRow
          label={t("Записывать видео звонков")}
          checked
          disabled={disabled}
          onCheckedChange={(isVideoRecording) => onChange({ isVideoRecording })}
        />
      )}
      <SwitchRow
        label={t("Расшифровывать звонки")}
        checked={value.isTranscription}
        disabled={disabled}
        onCheckedChange={(isTranscription) => onChange({ isTranscription })}
      />
      <TranscriptionModelPicker
        value={value.transcription}
        label={presentation === "row" ? undefined : t("Модель расшифровки")}
        onChange={(transcription) => onChange({ transcription })}
        catalog={catalog}
        isCatalogUnavailable={isCatalogUnavailable}
        disabled={disabled}
        presentation={presentation}
      />
    </>
  );
}
