import { CircleDot, Ellipsis, Maximize } from "lucide-react";
import type { CallSession } from "@/features/call-session/callSession";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from "@/shared/ui/DropdownMenu";
import { CallButton } from "./CallButton";
import { DeviceOptions } from "./DeviceOptions";
import { DEVICE_KINDS, useDevices } from "./devices";
import { canFillScreen, toggleFullscreen, useIsFullscreen } from "./fullscreen";

/** What is needed less often. */
export function StageMenu({ session, canRecord }: { session: CallSession; canRecord: boolean }) {
  const { t } = useI18n();
  const isFull = useIsFullscreen();
  const isRecording = session.callSession?.isRecording ?? false;
  return (
    <DropdownMenu>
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
        {DEVICE_KINDS.map((device) => (
          <DeviceSubMenu key={device.kind} {...device} />
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

function DeviceSubMenu({ kind, icon: Icon, name }: (typeof DEVICE_KINDS)[number]) {
  const { t } = useI18n();
  const { devices, chosen } = useDevices(kind);
  return (
    chosen && (
      <DropdownMenuSub>
        <DropdownMenuSubTrigger>
          <Icon />
          <span className="truncate">{chosen.label || t(name)}</span>
        </DropdownMenuSubTrigger>
        <DropdownMenuSubContent className="max-w-80">
          <DeviceOptions {...{ kind, name, devices, chosen }} />
        </DropdownMenuSubContent>
      </DropdownMenuSub>
    )
  );
}
