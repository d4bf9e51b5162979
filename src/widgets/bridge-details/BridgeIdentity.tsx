import { Camera, LoaderCircle } from "lucide-react";
import { useRef, useState } from "react";
import { usePatchBridge, useSetBridgeAvatar } from "@/entities/bridges/mutations";
import { type Bridge, hasMemberOperations } from "@/entities/bridges/records";
import { bridgeAvatarErrorText } from "@/entities/bridges/texts";
import { useOnlineMemberCount } from "@/entities/team-overview/online";
import { isAbortError } from "@/shared/lib/async/abort";
import { formatParticipantCount } from "@/shared/lib/format/participantCount";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { AvatarCropDialog } from "@/shared/ui/avatar/AvatarCropDialog";
import { Button } from "@/shared/ui/Button";
import { EditableTitle } from "@/widgets/thread-details/EditableTitle";
import { bridgeSaveErrorText } from "./saveErrorText";

interface BridgeIdentityProps {
  bridge: Bridge;
  /** For a bridge without a picture of its own. */
  appAvatarUrl?: string | null;
  canManage: boolean;
}

/** The picture and the name of a bridge, and how many are in it. */
export function BridgeIdentity({ bridge, appAvatarUrl, canManage }: BridgeIdentityProps) {
  const { t } = useI18n();
  const { id, name = "", users, digitalUsers = [] } = bridge;
  const online = useOnlineMemberCount(users?.map((user) => user.id) ?? []);
  const rename = usePatchBridge(id);
  const newName = rename.isPending ? rename.variables.name : undefined;
  return (
    <section aria-label={t("О мосте")}>
      <div className="flex flex-col items-center pt-2.5">
        <BridgePicture
          bridge={bridge}
          shownUrl={bridge.avatarUrl || appAvatarUrl}
          canEdit={canManage && hasMemberOperations(bridge)}
        />
        <EditableTitle
          name={newName ?? name}
          label={t("Название моста")}
          canEdit={canManage}
          subtitle={users ? formatParticipantCount(users.length + digitalUsers.length, online) : ""}
          save={(title) => title && rename.mutate({ name: title })}
          isPending={rename.isPending}
          error={rename.error && bridgeSaveErrorText(rename.error)}
        />
      </div>
    </section>
  );
}

function BridgePicture({
  bridge,
  shownUrl,
  canEdit,
}: {
  bridge: Bridge;
  shownUrl: string | null | undefined;
  canEdit: boolean;
}) {
  const { t } = useI18n();
  const { id, name, appId, avatarUrl } = bridge;
  const { mutate: save, isPending, error, variables } = useSetBridgeAvatar(id);
  const [picked, setPicked] = useState<File | null>(null);
  const chooser = useRef<HTMLInputElement>(null);
  const label = avatarUrl ? t("Сменить изображение моста") : t("Загрузить изображение моста");
  const failure = variables ? t("Не удалось сохранить изображение") : t("Не удалось убрать изображение");
  return (
    <>
      <div className="relative size-28">
        <AppAvatar
          appId={appId ?? id}
          avatarUrl={shownUrl}
          fallbackName={name}
          className="size-full rounded-full"
          iconClassName="text-4xl"
        />
        {isPending && (
          <span
            role="status"
            aria-label={t("Загрузка")}
            className="absolute inset-0 flex items-center justify-center rounded-full bg-black/45 text-white"
          >
            <LoaderCircle aria-hidden className="size-6 animate-spin" />
          </span>
        )}
        {canEdit && (
          <button
            type="button"
            title={label}
            aria-label={label}
            disabled={isPending}
            onClick={() => chooser.current?.click()}
            className="absolute right-0 bottom-0 flex size-8 items-center justify-center rounded-full bg-popover text-muted-foreground shadow-popover outline-none transition-colors duration-hover after:absolute after:-inset-1.5 hover:text-foreground focus-visible:focus-ring disabled:opacity-45"
          >
            <Camera aria-hidden className="size-4" />
          </button>
        )}
      </div>
      {canEdit && (
        <>
          <input
            ref={chooser}
            type="file"
            hidden
            accept="image/jpeg,image/png,image/webp"
            aria-label={t("Изображение моста")}
            onChange={({ target }) => {
              setPicked(target.files?.[0] ?? null);
              // The same file can then be chosen once more.
              target.value = "";
            }}
          />
          {avatarUrl && (
            <Button
              variant="link"
              size="sm"
              disabled={isPending}
              className="order-last text-xs"
              onClick={() => save(null)}
            >
              {t("Убрать изображение")}
            </Button>
          )}
          {error && !isAbortError(error) && (
            <p role="alert" className="order-last text-center text-destructive text-xs">
              {bridgeAvatarErrorText(error) ?? failure}
            </p>
          )}
        </>
      )}
      {picked && (
        <AvatarCropDialog
          file={picked}
          onCancel={() => setPicked(null)}
          onDone={(cropped) => {
            setPicked(null);
            save(cropped);
          }}
        />
      )}
    </>
  );
}
