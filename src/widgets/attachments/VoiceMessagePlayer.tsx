import { attachmentUnavailableText } from "@/entities/attachments/texts";
import { formatRecordingDuration } from "@/shared/lib/format/duration";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { durationFromFileName } from "@/shared/lib/media-notes/names";
import { PlayButton, RateButton, SeekBar } from "./PlayerControls";
import type { PlayerProps } from "./playerProps";
import { useAttachmentFile } from "./useAttachmentFile";
import { useTrackPlayer } from "./useTrackPlayer";
import { useWaveform } from "./useWaveform";
import { VoiceWaveform } from "./VoiceWaveform";

/** A recorded voice message. */
export function VoiceMessagePlayer(props: PlayerProps) {
  const { t } = useI18n();
  const { attachment } = props;
  const file = useAttachmentFile({ ...props, needsBytes: true });
  const { src, ref, unavailable, isPreparing, isLoading, error } = file;
  const durationHint = durationFromFileName(attachment.name) ?? 0;
  const player = useTrackPlayer({ ...props, kind: "voice", src, durationHint });
  const { isActive, isPlaying, position, duration, progress, rate } = player;
  const bars = useWaveform(attachment.id, src, isPlaying);

  const box = {
    ref,
    "data-testid": "voice-attachment",
    className: "flex min-h-[52px] w-[260px] max-w-full items-center gap-2.5",
  };
  const hasFailed = Boolean(error) && !isLoading && !src;
  if (unavailable || isPreparing || hasFailed) {
    return (
      <div {...box}>
        <p className="text-bubble-meta text-ui">
          {isPreparing
            ? t("Файл готовится…")
            : unavailable
              ? attachmentUnavailableText(unavailable)
              : t("Голосовое недоступно")}
        </p>
      </div>
    );
  }
  return (
    <div {...box}>
      <PlayButton
        label={t("Воспроизвести голосовое")}
        isPlaying={isPlaying}
        isLoading={!src && isLoading}
        disabled={!src}
        onClick={player.play}
      />
      <div className="min-w-0 flex-1">
        <SeekBar
          label={t("Перемотка голосового")}
          position={position}
          duration={duration}
          disabled={!isActive || duration <= 0}
        >
          <VoiceWaveform bars={bars} progress={progress} />
        </SeekBar>
        <div className="flex h-4 items-center gap-2 text-bubble-meta text-tiny tabular-nums">
          {formatRecordingDuration(isPlaying || position > 0 ? position : durationHint || duration)}
          {/* Beside large text the message's time needs its place; the bar above the chat has it too. */}
          {isPlaying && <RateButton rate={rate} className="max-[15rem]:hidden" />}
        </div>
      </div>
    </div>
  );
}
