import { AudioLines, LoaderCircle } from "lucide-react";
import { type ReactNode, useState } from "react";
import { attachmentDisplayName } from "@/entities/attachments/names";
import { attachmentUnavailableText } from "@/entities/attachments/texts";
import { formatRecordingDuration } from "@/shared/lib/format/duration";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { AttachmentDownloadButton } from "./AttachmentDownloadButton";
import { AttachmentExpiryBadge } from "./AttachmentExpiryBadge";
import { PlayButton, RateButton, SeekBar } from "./PlayerControls";
import type { PlayerProps } from "./playerProps";
import { useAttachmentFile } from "./useAttachmentFile";
import { useTrackPlayer } from "./useTrackPlayer";

/** An audio file inside a message. */
export function AudioAttachmentPlayer(props: PlayerProps) {
  const { t } = useI18n();
  const { teamId, threadId, attachment } = props;
  const { src, ref, unavailable, isPreparing, isLoading, error, refetch } = useAttachmentFile(props);
  const [fileDuration, setFileDuration] = useState(0);
  const { name, extension } = attachment;
  const title = attachmentDisplayName({ name: name || t("Аудиосообщение"), extension });
  const player = useTrackPlayer({ ...props, kind: "audio", src, title, durationHint: fileDuration });
  const { isActive, isPlaying, position, duration, progress, rate } = player;

  const download = <AttachmentDownloadButton teamId={teamId} threadId={threadId} attachment={attachment} />;
  const row = (leading: ReactNode, line: ReactNode) => (
    <div
      ref={ref}
      data-testid="audio-attachment"
      className="flex min-h-[52px] w-[300px] max-w-full items-center gap-2.5"
    >
      {leading}
      <div className="min-w-0 flex-1">
        <bdi title={title} className="block truncate font-medium text-ui">
          {title}
        </bdi>
        {line}
      </div>
      {!unavailable && !isPreparing && download}
    </div>
  );
  const sign = (Icon: typeof AudioLines, iconClassName?: string) => (
    <span className="flex size-10 shrink-0 items-center justify-center rounded-full bg-(--inset,var(--accent)) text-muted-foreground">
      <Icon aria-hidden className={mergeClassNames("size-[18px]", iconClassName)} />
    </span>
  );

  if (unavailable || isPreparing) {
    const text = unavailable ? attachmentUnavailableText(unavailable) : t("Файл готовится…");
    return row(sign(AudioLines), <p className="truncate text-bubble-meta text-xs">{text}</p>);
  }
  if (!src) {
    const hasFailed = error && !isLoading;
    return row(
      isLoading ? sign(LoaderCircle, "animate-spin") : sign(AudioLines),
      hasFailed ? (
        <button
          type="button"
          className="relative rounded-xs font-medium text-primary text-xs outline-none after:absolute after:-inset-2 hover:underline focus-visible:focus-ring"
          onClick={refetch}
        >
          {t("Повторить")}
        </button>
      ) : (
        // As high as what comes.
        <div className="h-[26px]" />
      ),
    );
  }
  return row(
    <PlayButton label={t("Воспроизвести аудио")} isPlaying={isPlaying} onClick={player.play} />,
    <>
      <SeekBar
        label={t("Перемотка записи")}
        position={position}
        duration={duration}
        disabled={!isActive || duration <= 0}
        className="h-2.5"
      >
        <span
          data-testid="audio-attachment-progress"
          className="h-1 w-full overflow-hidden rounded-full bg-[color-mix(in_srgb,var(--primary)_28%,transparent)]"
        >
          <span
            style={{ width: `${progress * 100}%` }}
            className="block h-full rounded-full bg-(--primary)"
          />
        </span>
      </SeekBar>
      <div className="flex h-4 items-center gap-2 text-bubble-meta text-tiny tabular-nums">
        <AttachmentExpiryBadge expiresAt={attachment.expiresAt} />
        <span>
          {isActive && position > 0 && `${formatRecordingDuration(position)} / `}
          {formatRecordingDuration(duration)}
        </span>
        {isPlaying && <RateButton rate={rate} />}
      </div>
      {/* Only tells how long the file is. */}
      <audio
        src={src}
        muted
        hidden
        preload="metadata"
        onLoadedMetadata={({ currentTarget }) => {
          if (Number.isFinite(currentTarget.duration)) setFileDuration(currentTarget.duration);
        }}
      />
    </>,
  );
}
