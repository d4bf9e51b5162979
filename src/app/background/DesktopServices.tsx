import { useEffect } from "react";
import { getDesktopBridge } from "@/shared/lib/desktop/bridge";
import { installDesktopLogForwarding } from "@/shared/lib/desktop/logForwarding";
import { useLanguageStore } from "@/shared/lib/i18n/language";
import { useDesktopUpdateToast } from "./useDesktopUpdateToast";
import { useSaveImageFromHost } from "./useSaveImageFromHost";

/** What only the windows of the desktop application do. */
export default function DesktopServices(): null {
  useEffect(installDesktopLogForwarding, []);
  const language = useLanguageStore((state) => state.language);
  useEffect(() => getDesktopBridge()?.setLanguage?.(language), [language]);
  useSaveImageFromHost();
  useDesktopUpdateToast();
  return null;
}
