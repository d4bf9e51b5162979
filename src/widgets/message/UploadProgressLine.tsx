import { type UploadProgress, useUploadProgress } from "@/entities/uploads/progressStore";
import { formatUploadSize } from "@/shared/lib/format/fileSize";
import type { translate } from "@/shared/lib/i18n/translate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface UploadProgressLineProps {
  clientId: string;
  onCancel?: () => void;
}

/** As high as the line with the time that takes its place. Only a long upload has more to say than fits. */
export default function UploadProgressLine({ clientId, onCancel }: UploadProgressLineProps) {
  const { t } = useI18n();
  const progress = useUploadProgress(clientId);
  const { text, percent } = describeUpload(progress, t);
  const isLong = progress?.resumable === true;
  return (
    <div
      role="status"
      aria-live="polite"
      data-upload-progress=""
      className={mergeClassNames("mt-1 flex flex-col", isLong ? "w-64 max-w-full" : "w-0 min-w-full")}
    >
      <div
        role="progressbar"
        aria-label={text}
        aria-valuenow={percent ?? undefined}
        className="h-0.5 overflow-hidden rounded-full bg-accent-strong"
      >
        <div
          className={mergeClassNames(
            "h-full rounded-full bg-primary transition-[width] duration-panel",
            percent === null && "animate-pulse",
            progress?.phase === "offline" && "bg-muted-foreground",
          )}
          style={{ width: `${percent ?? 100}%` }}
        />
      </div>
      <div className="flex items-baseline justify-between gap-3 text-bubble-meta text-tiny leading-3">
        <span className={isLong ? undefined : "truncate"}>{text}</span>
        {progress?.resumable && onCancel && (
          <button
            type="button"
            aria-label={t("Отменить загрузку")}
            className="relative shrink-0 rounded-xs font-medium text-primary outline-none after:absolute after:-inset-2 hover:underline focus-visible:focus-ring"
            onClick={onCancel}
          >
            {t("Отменить")}
          </button>
        )}
      </div>
    </div>
  );
}

/** Without a percentage nobody knows how far it is. */
export function describeUpload(
  progress: UploadProgress | null,
  t: typeof translate,
): { text: string; percent: number | null } {
  if (!progress || progress.total <= 0) return { text: t("Ожидает отправки…"), percent: null };
  const { loaded, total, phase } = progress;
  const percent = Math.floor((loaded / total) * 100);
  if (phase === "offline") {
    return {
      percent,
      text: t("Нет сети — загрузка продолжится, когда она появится · {{percent}}%", { percent }),
    };
  }
  if (phase === "retrying") {
    return { percent, text: t("Не удаётся загрузить — повторяем · {{percent}}%", { percent }) };
  }
  if (phase === "finalizing") return { text: t("Файл загружен, собираем его на сервере…"), percent: null };
  if (loaded >= total) return { text: t("Файл загружен, сервер обрабатывает…"), percent: null };
  const sizes = { loaded: formatUploadSize(loaded), total: formatUploadSize(total) };
  return { percent, text: t("Загрузка {{loaded}} из {{total}} · {{percent}}%", { ...sizes, percent }) };
}
