import { useEffect } from "react";
import { installDesktopLogForwarding } from "@/shared/lib/desktop/logForwarding";
import { useSaveImageFromHost } from "@/shared/lib/desktop/useSaveImageFromHost";
import { useDesktopUpdateToast } from "@/widgets/desktop-update/useDesktopUpdateToast";

/** What only the windows of the desktop application do. */
export default function DesktopServices(): null {
  useEffect(installDesktopLogForwarding, []);
  useSaveImageFromHost();
  useDesktopUpdateToast();
  return null;
}
