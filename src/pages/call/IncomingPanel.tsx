import { LoaderCircle, Phone } from "lucide-react";
import { useEffect, useLayoutEffect, useState } from "react";
import type { CallInvite } from "@/shared/lib/callWindow/callInvite";
import { onCallWindowMessage, postCallWindowMessage } from "@/shared/lib/callWindow/channel";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { getHotkeyPlatform } from "@/shared/lib/platform/operatingSystem";
import { resolveTheme } from "@/shared/lib/theme/themeStore";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { CallButton } from "@/widgets/call-stage/CallButton";

/** Rings beside the desktop application, in a window of 380 × 84 pixels. The main window does what is chosen here. */
export function IncomingPanel({ invite }: { invite: CallInvite }) {
  const { t } = useI18n();
  const { callId, title, initiatorName, initiatorAvatarUrl, expiresAtMs } = invite;
  const [isAnswered, setAnswered] = useState(false);
  // Behind it lies no theme of the user's: on a Mac a material as light as the system, elsewhere a dark window.
  useLayoutEffect(() => {
    const isDark = getHotkeyPlatform() !== "mac" || resolveTheme("system") === "dark";
    document.documentElement.classList.toggle("dark", isDark);
  }, []);
  useEffect(
    () =>
      onCallWindowMessage(["incoming-close"], (message) => {
        if (message.callId === callId) window.close();
      }),
    [callId],
  );
  useEffect(() => {
    if (isAnswered || expiresAtMs === 0) return;
    const timer = setTimeout(() => window.close(), Math.max(0, expiresAtMs - Date.now()));
    return () => clearTimeout(timer);
  }, [isAnswered, expiresAtMs]);

  const isDirect = !title || title === initiatorName;
  const call = isDirect ? t("call.incoming.title") : t("{{name}} зовёт в звонок", { name: initiatorName });
  return (
    <div
      role="dialog"
      aria-label={t("call.incoming.title")}
      className="flex h-dvh items-center gap-3 px-4 [app-region:drag] [&_button]:[app-region:no-drag]"
    >
      <Avatar
        name={initiatorName || title}
        src={initiatorAvatarUrl}
        size="xl"
        className="ring-3 ring-presence/35"
      />
      <span className="min-w-0 flex-1">
        <span className="block truncate text-muted-foreground text-xs">
          {isAnswered ? t("callWindow.connecting") : call}
        </span>
        <span className="block truncate font-semibold text-message leading-5">{title || initiatorName}</span>
      </span>
      <CallButton
        icon={Phone}
        label={t("call.incoming.decline")}
        look="leave"
        className="max-md:size-11"
        disabled={isAnswered}
        onClick={() => {
          postCallWindowMessage({ type: "incoming-decline", callId });
          window.close();
        }}
      />
      <CallButton
        icon={isAnswered ? LoaderCircle : Phone}
        label={t("call.incoming.answer")}
        look="answer"
        className={isAnswered ? "max-md:size-11 [&_svg]:animate-spin" : "max-md:size-11"}
        disabled={isAnswered}
        onClick={() => {
          setAnswered(true);
          postCallWindowMessage({ type: "incoming-answer", callId });
        }}
      />
    </div>
  );
}
