import { useReducer } from "react";
import { useStreamAvatarMutation } from "@/entities/stream-settings/useStreamAvatarMutation";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { AvatarUploader } from "@/shared/ui/avatar/AvatarUploader";
import { Button } from "@/shared/ui/Button";

const TYPES = ["image/png", "image/jpeg", "image/gif", "image/webp"];

interface StreamAvatarPickerProps {
  avatarUrl: string | null;
  isPending?: boolean;
  onPick: (file: File) => void;
  /** Only where there is a picture to remove. */
  onRemove?: () => void;
}

/** The picture and what is said of it; the two stand in different columns of the card around them. */
export function StreamAvatarPicker({
  avatarUrl,
  isPending = false,
  onPick,
  onRemove,
}: StreamAvatarPickerProps) {
  const { t } = useI18n();
  return (
    <section id="stream-avatar" aria-label={t("Аватарка команды")} className="contents">
      <div className="col-start-1 row-span-2 row-start-1">
        <AvatarUploader
          initialAvatar={avatarUrl}
          acceptedTypes={TYPES}
          isPending={isPending}
          onDrop={(file, error) => {
            if (file) onPick(file);
            else if (error) appToast.error(error);
          }}
        />
      </div>
      <div className="col-start-2 row-start-2 flex flex-wrap items-center justify-between gap-x-3 text-muted-foreground text-xs max-sm:col-span-2 max-sm:col-start-1 max-sm:row-start-3">
        <p>{t("PNG, JPEG, GIF или WebP, до 5 МБ. Нажмите или перетащите файл.")}</p>
        {onRemove && (
          <Button
            variant="link"
            size="sm"
            disabled={isPending}
            onClick={onRemove}
            className="px-0 text-xs max-md:h-touch"
          >
            {t("Удалить аватарку")}
          </Button>
        )}
      </div>
    </section>
  );
}

interface StoredStreamAvatarProps {
  teamId: string;
  streamId: string;
  avatarUrl: string | null;
}

/** Of a stream that is there: a picked picture is saved at once. */
export function StoredStreamAvatar({ teamId, streamId, avatarUrl }: StoredStreamAvatarProps) {
  const { change, isPending } = useStreamAvatarMutation(teamId);
  const [failures, countFailure] = useReducer((count: number) => count + 1, 0);
  const save = async (file: File | null) => {
    if (!(await change({ streamId, file }))) countFailure();
  };
  return (
    <StreamAvatarPicker
      // After a failure the stored picture shows again.
      key={failures}
      avatarUrl={avatarUrl}
      isPending={isPending}
      onPick={save}
      onRemove={avatarUrl ? () => void save(null) : undefined}
    />
  );
}
