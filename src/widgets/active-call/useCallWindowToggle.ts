import { useEffect, useState } from "react";
import { postCallWindowCommand } from "@/shared/lib/callWindow/mainWindow";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";

const ANSWER_MS = 3000;

/** Shows at once what was asked of the call's window, until that tells how it really is. */
export function useCallWindowToggle(command: "toggle-mic" | "toggle-audio", isMuted: boolean) {
  const [asked, setAsked] = useState<boolean | null>(null);
  if (asked === isMuted) setAsked(null);
  useEffect(() => {
    if (asked === null) return;
    const timer = setTimeout(() => {
      setAsked(null);
      appToast.info(translate("Окно звонка не ответило — переоткройте его"));
    }, ANSWER_MS);
    return () => clearTimeout(timer);
  }, [asked]);

  const isShownMuted = asked ?? isMuted;
  const toggle = () => {
    if (postCallWindowCommand(command)) setAsked(!isShownMuted);
  };
  return [isShownMuted, toggle] as const;
}
