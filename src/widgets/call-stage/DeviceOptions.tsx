import { useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { DropdownMenuRadioGroup, DropdownMenuRadioItem } from "@/shared/ui/DropdownMenu";
import { chooseDevice } from "./devices";

interface DeviceOptionsProps {
  kind: MediaDeviceKind;
  name: string;
  devices: readonly MediaDeviceInfo[];
  chosen: MediaDeviceInfo;
}

/** Inside a menu. */
export function DeviceOptions({ kind, name, devices, chosen }: DeviceOptionsProps) {
  const { t } = useI18n();
  /** A headset takes its time. */
  const [coming, setComing] = useState<string | null>(null);
  const choose = async (id: string) => {
    setComing(id);
    await chooseDevice(kind, id);
    setComing((now) => (now === id ? null : now));
  };
  return (
    <DropdownMenuRadioGroup value={coming ?? chosen.deviceId} onValueChange={choose}>
      {devices.map(({ deviceId, label }) => (
        <DropdownMenuRadioItem key={deviceId} value={deviceId}>
          <span className="truncate">{label || t(name)}</span>
        </DropdownMenuRadioItem>
      ))}
    </DropdownMenuRadioGroup>
  );
}
