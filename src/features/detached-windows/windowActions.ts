import { type LucideIcon, Minus, PictureInPicture2, SquareArrowOutUpRight } from "lucide-react";
import { activeTeam } from "@/entities/teams/useTeamMutation";
import {
  minimizeCurrentDetachedWindow,
  returnDetachedWindowToMain,
} from "@/shared/lib/detachedWindow/detachedWindow";
import { isDetachedWindow } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";
import { openInWindow, type WindowSurface } from "./openers";

interface WindowAction {
  icon: LucideIcon;
  label: string;
  onClick: () => void;
}

/** Moves what a pane shows between the main window and one of its own. `onMoved` closes the pane that it has left. */
export function windowActions(surface: WindowSurface, onMoved?: () => void): WindowAction[] {
  const isApp = surface.kind === "app";
  if (isDetachedWindow(surface.kind, surface.id)) {
    return [
      { icon: Minus, label: translate("Свернуть окно"), onClick: minimizeCurrentDetachedWindow },
      {
        icon: PictureInPicture2,
        label: isApp
          ? translate("Вернуть в основное окно (приложение перезапустится)")
          : translate("Вернуть в основное окно"),
        onClick: () => void returnDetachedWindowToMain(activeTeam()),
      },
    ];
  }
  if (isDetachedWindow()) return [];
  const open = () => {
    if (openInWindow(surface)) onMoved?.();
    else appToast.error(translate("Браузер заблокировал всплывающее окно"));
  };
  const label = isApp
    ? translate("Открыть в отдельном окне (приложение перезапустится)")
    : translate("Открыть в отдельном окне");
  return [{ icon: SquareArrowOutUpRight, label, onClick: open }];
}
