import { ChevronDown, Mic, MicOff, Video, VideoOff } from "lucide-react";
import { useEffect, useRef } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { Button } from "@/shared/ui/Button";
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from "@/shared/ui/DropdownMenu";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { CallButton } from "./CallButton";
import { DeviceOptions } from "./DeviceOptions";
import { DEVICE_KINDS, useDevices } from "./devices";
import type { useOwnPreview } from "./useOwnPreview";

interface OwnPreviewProps {
  preview: ReturnType<typeof useOwnPreview>;
  name: string;
  avatarUrl?: string | null;
  className?: string;
}

/** How the others will see the user. */
export function OwnPreview({ preview, name, avatarUrl, className }: OwnPreviewProps) {
  const { t } = useI18n();
  const { stream, hasMicrophone, toggleMicrophone, toggleCamera } = preview;
  const video = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    if (video.current) video.current.srcObject = stream;
  }, [stream]);
  return (
    <div
      className={mergeClassNames(
        "relative flex items-center justify-center overflow-hidden rounded-2xl bg-card shadow-card",
        className,
      )}
    >
      <Avatar name={name} src={avatarUrl} size="2xl" className="mb-14" />
      {stream && (
        <video
          ref={video}
          autoPlay
          muted
          playsInline
          className="absolute inset-0 size-full -scale-x-100 object-cover"
        />
      )}
      <span className="absolute inset-x-0 bottom-4 flex justify-center gap-2">
        <CallButton
          icon={hasMicrophone ? Mic : MicOff}
          label={t(hasMicrophone ? "call.mic.disable" : "call.mic.enable")}
          look={hasMicrophone ? "plain" : "silent"}
          onClick={toggleMicrophone}
        />
        <CallButton
          icon={stream ? Video : VideoOff}
          label={t(stream ? "call.video.disable" : "call.video.enable")}
          look={stream ? "shown" : "plain"}
          onClick={toggleCamera}
        />
      </span>
    </div>
  );
}

/** Which devices the call will use. */
export function DeviceRow({ preview }: Pick<OwnPreviewProps, "preview">) {
  return (
    <div className="flex gap-1 max-md:flex-col">
      {DEVICE_KINDS.map((device) => (
        <DeviceButton key={device.kind} {...device} reason={preview.stream} />
      ))}
    </div>
  );
}

function DeviceButton({
  kind,
  icon: Icon,
  name,
  reason,
}: (typeof DEVICE_KINDS)[number] & { reason: unknown }) {
  const { t } = useI18n();
  const { devices, chosen } = useDevices(kind, reason);
  return (
    chosen && (
      <DropdownMenu>
        <DropdownMenuTrigger
          render={
            <Button
              variant="ghost"
              aria-label={t(name)}
              className="h-9 min-w-0 flex-1 justify-start px-2 font-normal text-ui max-md:flex-none"
            >
              <Icon className="size-4 text-muted-foreground" />
              <span className="truncate">{chosen.label || t(name)}</span>
              <ChevronDown className="ml-auto text-faint-foreground" />
            </Button>
          }
        />
        <DropdownMenuContent className="max-w-80">
          <DeviceOptions kind={kind} name={name} devices={devices} chosen={chosen} />
        </DropdownMenuContent>
      </DropdownMenu>
    )
  );
}
