import { useEffect, useState } from "react";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { AMBER_DOT } from "./PushPermissionDot";
import { usePushPermissionFor } from "./usePushPermissionFor";

const CONFIRMATION_MS = 2600;
const NOTICE_CLASS = "mt-1.5 border-t px-2 pt-2 pb-1 text-xs";

/** Below the choice of a level, which is worth little while the browser shows nothing. */
export function PushPermissionNotice() {
  const { t } = useI18n();
  const push = usePushPermissionFor(useViewerUuid());
  const [isAsking, setAsking] = useState(false);
  const [isConfirmed, setConfirmed] = useState(false);
  useEffect(() => {
    if (!isConfirmed) return;
    const timer = setTimeout(() => setConfirmed(false), CONFIRMATION_MS);
    return () => clearTimeout(timer);
  }, [isConfirmed]);
  if (!push) return null;
  const { permission, request } = push;

  if (permission === "granted") {
    return isConfirmed ? (
      <p role="status" className={NOTICE_CLASS}>
        {t("Уведомления в этом браузере включены")}
      </p>
    ) : null;
  }
  const ask = async () => {
    setAsking(true);
    const answer = await request().catch(() => permission);
    setAsking(false);
    setConfirmed(answer === "granted");
  };
  const [title, advice] = {
    denied: [t("Уведомления заблокированы"), t("Разрешите их в настройках браузера и обновите страницу.")],
    unsupported: [
      t("Push-уведомления недоступны"),
      t(
        "Этот браузер не поддерживает push. Откройте приложение в Chrome, Firefox или Safari, либо установите мобильную версию.",
      ),
    ],
    default: [t("Разрешите push-уведомления"), t("Без этого браузер не покажет оповещения о сообщениях.")],
  }[permission];
  return (
    <div role="note" className={NOTICE_CLASS}>
      <p className="flex items-center gap-2 font-medium text-sm">
        {permission === "default" && <span aria-hidden className={AMBER_DOT} />}
        {title}
      </p>
      <p className="mt-0.5 text-muted-foreground">{advice}</p>
      {permission === "default" && (
        <Button size="sm" disabled={isAsking} onClick={() => void ask()} className="mt-2 w-full">
          {isAsking ? t("Запрашиваем…") : t("Разрешить уведомления")}
        </Button>
      )}
    </div>
  );
}
