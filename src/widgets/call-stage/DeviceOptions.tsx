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
  return (
    <DropdownMenuRadioGroup value={chosen.deviceId} onValueChange={(id: string) => chooseDevice(kind, id)}>
      {devices.map(({ deviceId, label }) => (
        <DropdownMenuRadioItem key={deviceId} value={deviceId}>
          <span className="truncate">{label || t(name)}</span>
        </DropdownMenuRadioItem>
      ))}
    </DropdownMenuRadioGroup>
  );
}
