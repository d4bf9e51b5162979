import { CircleDot, Ellipsis, type LucideIcon, Maximize, Mic, Video, Volume2 } from "lucide-react";
import { useState } from "react";
import type { CallSession } from "@/features/call-session/callSession";
import { callMedia } from "@/shared/lib/call-media/callMedia";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { preferredDevices } from "@/shared/lib/media-devices/preferredDevices";
import { dropAliasDevices } from "@/shared/lib/media-devices/useMediaAccess";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from "@/shared/ui/DropdownMenu";
import { CallButton } from "./CallButton";
import { canFillScreen, toggleFullscreen, useIsFullscreen } from "./fullscreen";

const KINDS: { kind: MediaDeviceKind; icon: LucideIcon; name: string }[] = [
  { kind: "audioinput", icon: Mic, name: "Микрофон" },
  { kind: "audiooutput", icon: Volume2, name: "Динамик" },
  { kind: "videoinput", icon: Video, name: "Камера" },
];

/** What is needed less often. */
export function StageMenu({ session, canRecord }: { session: CallSession; canRecord: boolean }) {
  const { t } = useI18n();
  const isFull = useIsFullscreen();
  const [devices, setDevices] = useState<MediaDeviceInfo[]>([]);
  const isRecording = session.callSession?.isRecording ?? false;
  return (
    <DropdownMenu onOpenChange={(isOpen) => isOpen && void listDevices().then(setDevices)}>
      <DropdownMenuTrigger
        render={<CallButton icon={Ellipsis} label={t("Ещё")} disabled={!session.isCallConnected} />}
      />
      <DropdownMenuContent side="top" align="center" className="w-72">
        {canRecord && (
          <DropdownMenuItem onClick={() => void session.setRecording(!isRecording, "audio")}>
            <CircleDot />
            {t(isRecording ? "call.recording.stop" : "call.recording.start")}
          </DropdownMenuItem>
        )}
        {canFillScreen() && (
          <DropdownMenuItem onClick={() => void toggleFullscreen(document.documentElement)}>
            <Maximize />
            {t(isFull ? "call.screenShare.exitFullscreen" : "call.screenShare.fullscreen")}
          </DropdownMenuItem>
        )}
        <DropdownMenuSeparator />
        {KINDS.map((device) => (
          <DeviceChoice
            key={device.kind}
            {...device}
            devices={dropAliasDevices(devices.filter(({ kind }) => kind === device.kind))}
          />
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

const listDevices = async (): Promise<MediaDeviceInfo[]> =>
  (await navigator.mediaDevices?.enumerateDevices().catch(() => [])) ?? [];

interface DeviceChoiceProps {
  kind: MediaDeviceKind;
  icon: LucideIcon;
  name: string;
  devices: readonly MediaDeviceInfo[];
}

function DeviceChoice({ kind, icon: Icon, name, devices }: DeviceChoiceProps) {
  const { t } = useI18n();
  const known = [callMedia.getActiveDevice(kind), preferredDevices.get(kind)];
  const chosen = devices.find(({ deviceId }) => known.includes(deviceId)) ?? devices[0];
  if (!chosen) return null;
  const choose = (deviceId: string) => {
    preferredDevices.set(kind, deviceId);
    void callMedia.switchActiveDevice(kind, deviceId).catch(() => {});
  };
  return (
    <DropdownMenuSub>
      <DropdownMenuSubTrigger>
        <Icon />
        <span className="truncate">{chosen.label || t(name)}</span>
      </DropdownMenuSubTrigger>
      <DropdownMenuSubContent className="max-w-80">
        <DropdownMenuRadioGroup value={chosen.deviceId} onValueChange={choose}>
          {devices.map(({ deviceId, label }) => (
            <DropdownMenuRadioItem key={deviceId} value={deviceId}>
              <span className="truncate">{label || t(name)}</span>
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuRadioGroup>
      </DropdownMenuSubContent>
    </DropdownMenuSub>
  );
}
