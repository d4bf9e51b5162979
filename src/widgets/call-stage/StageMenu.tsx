import { Captions, CircleDot, Ellipsis, FileVideo, Grip, Maximize, PhoneOff } from "lucide-react";
import { useState } from "react";
import type { CallSession } from "@/features/call-session/callSession";
import type { CallTelephonyControls } from "@/features/call-session/useCallTelephonyControls";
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
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";
import { CallButton } from "./CallButton";
import { DeviceOptions } from "./DeviceOptions";
import { DigitsDialog } from "./DigitsDialog";
import { DEVICE_KINDS, useDevices } from "./devices";
import { canFillScreen, toggleFullscreen, useIsFullscreen } from "./fullscreen";

interface StageMenuProps {
  session: CallSession;
  canRecord: boolean;
  telephony: CallTelephonyControls | null;
}

/** What is needed less often. */
export function StageMenu({ session, canRecord, telephony }: StageMenuProps) {
  const { t } = useI18n();
  const isFull = useIsFullscreen();
  const isRecording = session.callSession?.isRecording ?? false;
  const { isVideoRecording = false, isTranscribing = false } = telephony ?? {};
  const [dialog, setDialog] = useState<"digits" | "end" | null>(null);
  const close = () => setDialog(null);
  return (
    <>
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
          {telephony?.canModerate && (
            <>
              {(isVideoRecording || telephony.canRecordVideo) && (
                <DropdownMenuItem onClick={() => void session.setRecording(!isVideoRecording, "video")}>
                  <FileVideo />
                  {isVideoRecording ? t("Остановить запись видео") : t("Начать запись видео")}
                </DropdownMenuItem>
              )}
              <DropdownMenuItem onClick={() => void session.setTranscription(!isTranscribing)}>
                <Captions />
                {isTranscribing ? t("Остановить расшифровку") : t("Начать расшифровку")}
              </DropdownMenuItem>
            </>
          )}
          {telephony?.canSendDigits && (
            <DropdownMenuItem onClick={() => setDialog("digits")}>
              <Grip />
              {t("Набрать цифры")}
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
          {telephony?.canEndForEveryone && (
            <>
              <DropdownMenuSeparator />
              <DropdownMenuItem variant="destructive" onClick={() => setDialog("end")}>
                <PhoneOff />
                {t("Завершить для всех")}
              </DropdownMenuItem>
            </>
          )}
        </DropdownMenuContent>
      </DropdownMenu>
      {dialog === "digits" && <DigitsDialog sendDigits={session.sendDtmf} onClose={close} />}
      <ConfirmDialog
        isOpen={dialog === "end"}
        title={t("Завершить звонок для всех?")}
        confirmLabel={t("Завершить")}
        onConfirm={() => {
          close();
          void session.endCallForEveryone();
        }}
        onCancel={close}
      />
    </>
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
          <DeviceOptions kind={kind} name={name} devices={devices} chosen={chosen} />
        </DropdownMenuSubContent>
      </DropdownMenuSub>
    )
  );
}
