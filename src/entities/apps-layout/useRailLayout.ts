import { useEffect, useMemo } from "react";
import { useIsInstalledListPartial } from "@/entities/apps/queries";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";
import {
  APPS_LAYOUT_MAX_PINNED,
  type AppsLayout,
  type AppsLayoutRef,
  appsOfLayout,
  canPinMore,
  dissolveStack,
  findStack,
  moveAppIntoStack,
  pinInAppsLayout,
  reconcileAppsLayout,
  renameStack,
  restoreStack,
  takeOutOfStack,
  unpinInAppsLayout,
} from "./model";
import { bindAppsLayout, changeAppsLayout, type LayoutChange, useAppsLayoutStore } from "./store";

const UNDO_MS = 6000;

export const stackDisplayName = (name: string) => name || translate("Новая стопка");
export const pinLimitText = () => translate("Закрепить можно до {{max}}", { max: APPS_LAYOUT_MAX_PINNED });

export interface RailLayoutActions {
  /** The change is made to the newest layout, which another tab or device may have changed meanwhile. */
  change(change: LayoutChange): void;
  pin(ref: AppsLayoutRef): void;
  unpin(ref: AppsLayoutRef): void;
  moveToStack(appId: string, stackId: string): void;
  takeOut(appId: string): void;
  /** Can be taken back. `text` says what has happened, where stacks go by another name. */
  dissolve(stackId: string, text?: string): void;
  rename(stackId: string, name: string): void;
}

/**
 * The installed apps as the viewer has arranged them, and how he does it. While the list of apps isn't whole, the layout
 * also names apps that it lacks: nobody draws them, and no change loses them.
 */
export function useRailLayout(appIds: readonly string[]): {
  layout: AppsLayout;
  actions: RailLayoutActions;
} {
  const viewerId = useViewerUuid();
  useEffect(() => {
    if (viewerId) bindAppsLayout(viewerId);
  }, [viewerId]);
  const stored = useAppsLayoutStore(({ layout }) => layout);
  const isPartial = useIsInstalledListPartial();
  const idList = appIds.join(" ");
  const reconcile = useMemo(() => {
    const ids = idList ? idList.split(" ") : [];
    return (layout: AppsLayout) =>
      reconcileAppsLayout(layout, isPartial ? [...ids, ...appsOfLayout(layout)] : ids);
  }, [idList, isPartial]);
  const layout = useMemo(() => reconcile(stored ?? []), [reconcile, stored]);

  const change = (change: LayoutChange) =>
    changeAppsLayout((latest) => {
      const old = reconcile(latest);
      const next = change(old);
      return next === old ? latest : next;
    });

  const actions: RailLayoutActions = {
    change,
    pin(ref) {
      if (canPinMore(layout)) change((latest) => pinInAppsLayout(latest, ref));
      else appToast.info(pinLimitText());
    },
    unpin: (ref) => change((latest) => unpinInAppsLayout(latest, ref)),
    moveToStack: (appId, stackId) => change((latest) => moveAppIntoStack(latest, appId, stackId)),
    takeOut: (appId) => change((latest) => takeOutOfStack(latest, appId)),
    dissolve(stackId, text) {
      const stack = findStack(layout, stackId);
      if (!stack) return;
      change((latest) => dissolveStack(latest, stackId));
      const name = stackDisplayName(stack.name);
      appToast.withAction("info", text ?? translate("Стопка «{{name}}» разобрана", { name }), {
        duration: UNDO_MS,
        action: {
          label: translate("Отменить", { context: "undo" }),
          onClick: () => change((latest) => restoreStack(latest, stack, layout.indexOf(stack))),
        },
      });
    },
    rename: (stackId, name) => change((latest) => renameStack(latest, stackId, name)),
  };
  return { layout, actions };
}
