import { appDisplayName } from "@/entities/apps/addresses";
import { useAppOp } from "@/entities/apps/operationsStore";
import type { Installation } from "@/entities/apps/records";
import { useOpenInstallation } from "@/features/apps-opening/openInstallation";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { MarkedAppIcon } from "@/widgets/apps-rail/MarkedAppIcon";

export function MobileAppTile({ app }: { app: Installation }) {
  const open = useOpenInstallation();
  const isBusy = useAppOp(app.id) !== null;
  return (
    <button
      type="button"
      disabled={isBusy}
      onClick={() => void open(app.id)}
      className={mergeClassNames(
        "flex min-w-0 flex-col items-center gap-2 rounded-2xl px-1 pt-3 pb-2 outline-none focus-visible:focus-ring",
        isBusy ? "opacity-60" : !app.host && "opacity-70",
      )}
    >
      <MarkedAppIcon app={app} size="phone" />
      <span className="wrap-break-word line-clamp-2 h-8 w-full text-center text-xs">
        {appDisplayName(app)}
      </span>
    </button>
  );
}
