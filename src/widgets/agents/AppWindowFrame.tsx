import { Maximize2, Minimize2, Minus, PictureInPicture2, X } from "lucide-react";
import { type ComponentProps, useEffect, useRef, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { appToast } from "@/shared/lib/toast";
import {
  clampPositionToViewport,
  useDraggablePosition,
} from "@/shared/ui/floating-panel/useDraggablePosition";
import { useResizableSize } from "@/shared/ui/floating-panel/useResizableSize";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { AgentWindowChrome } from "./AgentWindowChrome";
import { APP_WINDOW_MIN_SIZE, type AppWindow, useAppWindowsStore } from "./appWindowsStore";
import { detachAgentApp } from "./openAgentApp";

const FULLSCREEN_LAYER = 500;

/** A window over the page, in which an agent's page runs. */
export function AppWindowFrame({ shown }: { shown: AppWindow }) {
  const { t } = useI18n();
  const { id, name, rect, zIndex } = shown;
  const { focusWindow, minimizeWindow, closeWindow, setWindowRect } = useAppWindowsStore.getState();
  const [isFullscreen, setFullscreen] = useState(false);
  const frame = useRef<HTMLElement>(null);
  const focus = useStableCallback(() => focusWindow(id));
  useFrameFocus(frame, focus);

  const { x, y, width, height } = rect;
  const { resizeHandleProps } = useResizableSize({
    elementRef: frame,
    initialSize: { width, height },
    min: APP_WINDOW_MIN_SIZE,
    disabled: isFullscreen,
    onCommit: (size) => !isFullscreen && setWindowRect(id, size),
  });
  const { dragHandleProps } = useDraggablePosition({
    elementRef: frame,
    initialPosition: { x, y },
    // While it is minimised its element has no size.
    keepInside: (position) => clampPositionToViewport(position, rect),
    disabled: isFullscreen,
    onCommit: (position) => !isFullscreen && setWindowRect(id, position),
  });

  const minimize = () => {
    setFullscreen(false);
    minimizeWindow(id);
  };
  const detach = async () => {
    const isOpen = await detachAgentApp(shown);
    if (!isOpen) appToast.error(t("Браузер заблокировал всплывающее окно"));
  };
  return (
    <aside
      ref={frame}
      aria-label={t("Окно приложения: {{name}}", { name })}
      data-testid="app-window"
      style={{
        zIndex: isFullscreen ? FULLSCREEN_LAYER : zIndex,
        // The window stands still while the pages under it change.
        viewTransitionName: `app-window-${id.replace(/[^\w-]/g, "-")}`,
      }}
      className={mergeClassNames(
        "pointer-events-auto fixed top-0 left-0 flex overflow-hidden bg-card outline-none",
        isFullscreen
          ? "h-dvh! w-full! transform-none! notch-room"
          : "rounded-2xl border shadow-dialog transition-opacity duration-200 contain-[layout_paint] starting:opacity-0",
      )}
      onPointerDownCapture={focus}
    >
      <AgentWindowChrome
        shown={shown}
        headerProps={isFullscreen ? undefined : { ...dragHandleProps, className: "cursor-grab touch-none" }}
        leading={
          <div className="group/controls flex items-center gap-2 pr-1">
            <ControlButton
              label={t("Закрыть приложение")}
              title={t("Закрыть")}
              data-testid="app-window-close"
              className="bg-[#ff5f57]"
              onClick={() => closeWindow(id)}
            >
              <X />
            </ControlButton>
            <ControlButton
              label={t("Свернуть в сайдбар (приложение продолжит работать)")}
              title={t("Свернуть")}
              data-testid="app-window-minimize"
              className="bg-[#febc2e]"
              onClick={minimize}
            >
              <Minus />
            </ControlButton>
            <ControlButton
              label={isFullscreen ? t("Свернуть в окно") : t("Развернуть на весь экран")}
              title={isFullscreen ? t("В окно") : t("На весь экран")}
              data-testid="app-window-fullscreen"
              className="bg-[#28c840]"
              onClick={() => setFullscreen(!isFullscreen)}
            >
              {isFullscreen ? <Minimize2 /> : <Maximize2 />}
            </ControlButton>
          </div>
        }
        trailing={
          <TooltipIconButton
            size="icon-sm"
            tooltip={t("В отдельное окно")}
            aria-label={t("Открыть в отдельном окне (приложение перезапустится)")}
            data-testid="app-window-detach"
            onClick={() => void detach()}
          >
            <PictureInPicture2 aria-hidden />
          </TooltipIconButton>
        }
      />
      {!isFullscreen && (
        <div
          {...resizeHandleProps}
          data-testid="app-window-resize-handle"
          className="absolute right-0 bottom-0 size-5 cursor-nwse-resize touch-none after:absolute after:right-1.5 after:bottom-1.5 after:size-2.5 after:rounded-br-[10px] after:border-input after:border-r-2 after:border-b-2"
        />
      )}
    </aside>
  );
}

/** A click into the agent's page is heard only there: what this page sees is that the focus has gone into the frame. */
function useFrameFocus(frame: React.RefObject<HTMLElement | null>, onFocus: () => void): void {
  useEffect(() => {
    const look = () => {
      if (frame.current?.contains(document.activeElement)) onFocus();
    };
    window.addEventListener("blur", look);
    return () => window.removeEventListener("blur", look);
  }, [frame, onFocus]);
}

/** As desktop windows have them: the picture shows when the pointer comes near. */
const ControlButton = ({ label, className, ...rest }: ComponentProps<"button"> & { label: string }) => (
  <button
    type="button"
    aria-label={label}
    {...rest}
    className={mergeClassNames(
      "relative flex size-3 items-center justify-center rounded-full text-black/60 outline-none after:absolute after:-inset-1.5 focus-visible:focus-ring [&_svg]:size-2 [&_svg]:stroke-3 [&_svg]:opacity-0 group-hover/controls:[&_svg]:opacity-100",
      className,
    )}
  />
);
