import type { RefObject } from "react";
import { useNewAppsSeenStore } from "@/entities/apps/newAppsStore";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import type { AppsLayoutStack } from "@/entities/apps-layout/model";
import { stackDisplayName } from "@/entities/apps-layout/useRailLayout";
import { ContextMenuEntries } from "@/features/apps/AppMenuEntries";
import type { AppMenuEntry } from "@/features/apps/menuEntries";
import type { InstalledAppTile } from "@/features/apps/tiles";
import {
  detachedWindowKey,
  useOpenDetachedWindowKeys,
} from "@/shared/lib/detachedWindow/detachedWindowStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuSeparator,
  ContextMenuTrigger,
} from "@/shared/ui/ContextMenu";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { NewAppMark } from "./MarkedAppIcon";
import { OpenMark } from "./OpenMark";
import { DROP_TARGET_CLASS } from "./RailSlot";
import { StackIcon } from "./StackIcon";
import { nameFieldIn } from "./StackTitleEditor";

interface RailStackTileProps {
  stack: AppsLayoutStack;
  tiles: readonly InstalledAppTile[];
  isOpen: boolean;
  panel: RefObject<HTMLElement | null>;
  menu: readonly AppMenuEntry[];
  onToggle(): void;
}

export function RailStackTile({ stack, tiles, isOpen, panel, menu, onToggle }: RailStackTileProps) {
  const { t } = useI18n();
  const isShown = useOpenAppStore(({ target }) => tiles.some(({ id }) => id === target?.appId));
  const windows = useOpenDetachedWindowKeys();
  const isInWindow = tiles.some(({ id }) => windows.includes(detachedWindowKey("app", id)));
  const isNew = useNewAppsSeenStore(({ unseen }) => tiles.some(({ id }) => unseen.has(id)));
  const name = stackDisplayName(stack.name);
  const count = t("{{count}} приложение", { count: tiles.length });
  const notes = stack.pinned ? [count, t("закреплена")] : [count];
  return (
    <ContextMenu>
      <ContextMenuTrigger
        render={
          <button
            type="button"
            data-testid="rail-stack-tile"
            aria-label={[t("Стопка «{{name}}»", { name }), ...notes].join(", ")}
            title={name}
            aria-haspopup="dialog"
            aria-expanded={isOpen}
            onClick={onToggle}
            className="relative flex w-full justify-center outline-none focus-visible:[&>span]:focus-ring"
          >
            {(isShown || isInWindow) && <OpenMark isShown />}
            <span
              className={mergeClassNames(
                "relative",
                DROP_TARGET_CLASS,
                isOpen && "outline-2 outline-primary outline-offset-2",
              )}
            >
              <StackIcon tiles={tiles} size="rail" />
              {isNew && <NewAppMark className="size-2.5" />}
            </span>
          </button>
        }
      />
      <ContextMenuContent className="min-w-56" finalFocus={() => nameFieldIn(panel.current) ?? true}>
        <div className="flex max-w-72 items-center gap-2.5 px-1 pt-1 pb-2">
          <StackIcon tiles={tiles} size="rail" />
          <div className="min-w-0 text-muted-foreground text-xs">
            <p className="truncate font-semibold text-foreground text-ui">{name}</p>
            <p>{notes.join(" · ")}</p>
          </div>
        </div>
        <ContextMenuSeparator />
        <ContextMenuEntries entries={menu} />
      </ContextMenuContent>
    </ContextMenu>
  );
}
