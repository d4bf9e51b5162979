import { useQueryClient } from "@tanstack/react-query";
import { memo } from "react";
import { useNavigate } from "react-router";
import type { SystemNotification } from "@/entities/messages/systemNotification";
import { openInstallation } from "@/features/apps-opening/openInstallation";
import { formatClockTime } from "@/shared/lib/format/dates";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { copyTextToClipboard } from "@/shared/lib/platform/copyTextToClipboard";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { appToast } from "@/shared/lib/toast";
import { Button } from "@/shared/ui/Button";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { useMenuPlace } from "@/shared/ui/useMenuPlace";
import { type NoticeLink, noticeButtons } from "./noticeLinks";

const CopyMenu = lazyAfterStart(() => import("./CopyMenu"));

interface SystemNoticeProps {
  notification: SystemNotification;
  text: string;
  createdAt: number;
}

const SEVERITY_CLASSES: Record<SystemNotification["severity"], string> = {
  INFO: "border-bubble-border",
  WARNING: "border-bubble-addressed-border",
  CRITICAL: "border-destructive/50",
};

/** A word of the service itself, with the ways that lead on from it. */
export default memo(function SystemNotice({ notification, text, createdAt }: SystemNoticeProps) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const client = useQueryClient();
  const { menu, openAtPointer } = useMenuPlace();
  const { title, severity } = notification;

  const follow = (link: NoticeLink) => {
    if (link.kind === "internal") return navigate(link.path);
    if (link.kind === "external") window.open(link.url, "_blank", "noopener,noreferrer");
    else if (link.kind === "app") void openInstallation(client, link);
    else appToast.info(t("Это действие пока недоступно в веб-версии"));
  };
  const copy = async () => {
    const whole = [title, text].filter(Boolean).join("\n");
    if (await copyTextToClipboard(whole)) appToast.success(t("Скопировано"));
  };

  return (
    <div className="flex w-full">
      <article
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the menu key opens its menu
        tabIndex={0}
        onContextMenu={openAtPointer}
        data-system-notification={severity.toLowerCase()}
        className={mergeClassNames(
          "flex min-w-20 max-w-[min(85%,560px)] flex-col gap-1 overflow-clip rounded-bubble border bg-bubble-other px-3.5 py-3 outline-none focus-visible:focus-ring",
          SEVERITY_CLASSES[severity],
        )}
      >
        {title && <h3 className="wrap-anywhere font-semibold text-sm">{title}</h3>}
        {text && <p className="wrap-anywhere whitespace-pre-line text-sm">{text}</p>}
        <div className="mt-1 flex items-end justify-between gap-3">
          <div className="flex min-w-0 flex-wrap gap-2">
            {noticeButtons(notification).map(({ id, label, link }) => (
              <Button
                key={id}
                size="sm"
                variant="outline"
                className="max-w-full max-md:h-10"
                onClick={() => follow(link)}
              >
                <span className="truncate">{label}</span>
              </Button>
            ))}
          </div>
          <time className="text-bubble-meta text-tiny">{formatClockTime(createdAt)}</time>
        </div>
      </article>
      {menu && <CopyMenu {...menu} onCopy={copy} />}
    </div>
  );
});
