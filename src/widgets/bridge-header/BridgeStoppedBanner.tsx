import { Pause } from "lucide-react";
import { isManagerRole } from "@/entities/apps/access";
import { appDisplayName } from "@/entities/apps/addresses";
import { useInstalledAppsQuery } from "@/entities/apps/queries";
import type { Installation } from "@/entities/apps/records";
import { bridgeInstallation } from "@/entities/bridges/installation";
import { useBridge } from "@/entities/bridges/queries";
import type { Bridge } from "@/entities/bridges/records";
import { useOpenInstallation } from "@/features/apps-opening/openInstallation";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

const STOP_REASONS: ReadonlyMap<string, string> = new Map([
  ["INSUFFICIENT_FUNDS", "Владельцу нужно пополнить баланс — после этого мост снова заработает."],
  ["MANUAL", "Его остановил владелец. Сообщения пойдут, когда его снова запустят."],
  ["ABUSE", "Его остановила платформа за нарушение правил."],
  [
    "SUBSCRIPTION_LIMIT",
    "У владельца кончилась подписка или план не вмещает столько приложений — мост заработает, когда подписка позволит.",
  ],
]);
const NO_REASON = "Сообщения пойдут, когда его снова запустят.";

/** Why nothing reaches the outside, while the app behind the bridge stands still. */
export function BridgeStoppedBanner({ bridgeId, className }: { bridgeId: string; className?: string }) {
  const { data: bridge } = useBridge(bridgeId);
  return bridge?.installation?.isStopped ? <Stopped bridge={bridge} className={className} /> : null;
}

function Stopped({ bridge, className }: { bridge: Bridge; className?: string }) {
  const { t } = useI18n();
  const openApp = useOpenInstallation();
  const app = bridgeInstallation(useInstalledAppsQuery().data, bridge.id, bridge.appId);
  const managed = app && manages(app) ? app : null;
  const reason = STOP_REASONS.get(bridge.installation?.stopReason ?? "") ?? NO_REASON;
  return (
    <div className={className}>
      <div
        role="status"
        className={mergeClassNames(
          "flex items-center gap-3 rounded-xl px-3.5 py-2.5 max-md:flex-wrap",
          managed ? "bg-destructive-soft" : "bg-warning-soft",
        )}
      >
        <Pause
          aria-hidden
          className={mergeClassNames(
            "size-[18px] shrink-0 fill-current stroke-none",
            managed ? "text-destructive" : "text-warning",
          )}
        />
        <p className="min-w-0 flex-1 text-muted-foreground text-ui max-md:basis-3/4">
          <span className="wrap-anywhere block font-semibold text-foreground text-sm">
            {managed
              ? t("«{{name}}» остановлено", { name: appDisplayName(managed) })
              : t("Приложение моста остановлено")}
          </span>
          {managed ? t("Запустите приложение — мост снова заработает.") : t(reason)}
        </p>
        {managed && (
          <Button
            size="sm"
            variant="outline"
            className="max-md:ml-[30px] max-md:h-9"
            onClick={() => void openApp(managed.id)}
          >
            {t("Открыть приложение")}
          </Button>
        )}
      </div>
    </div>
  );
}

const manages = ({ isOwner, role }: Installation) => isOwner === true || (role ? isManagerRole(role) : false);
