/*
 * Lays out the installed apps in the rail: pinned slots above, loose ones below, and beside them
 * the panel of the stack that is open. Tiles come from the installed apps, their order and
 * grouping from the saved layout, and both meet in `tilesOf`. Dragging is tracked by
 * `useRailDrag`, whose result flows to the slots, the panel and the preview under the pointer;
 * `drop` then turns it into a layout change. At most one stack is open at a time, and that state
 * lives here because clicks, menus and drops all alter it.
 */
import { DndContext, DragOverlay, MouseSensor, useSensor, useSensors } from "@dnd-kit/core";
import { memo, type ReactNode, useEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { type AppsLayout, type AppsLayoutItem, findStack, layoutItemKey } from "@/entities/apps-layout/model";
import { useRailLayout } from "@/entities/apps-layout/useRailLayout";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { useInstalledAppTiles } from "@/features/apps/useInstalledAppTiles";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { usePrefersReducedMotion } from "@/shared/lib/platform/mediaQueries";
import { randomId } from "@/shared/lib/randomId";
import { useFlipReorderAnimation } from "@/shared/lib/react/useFlipReorderAnimation";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { moveInGrid } from "@/shared/ui/moveInGrid";
import { SILENT_DRAGGING } from "@/shared/ui/silentDragging";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";
import { MarketRailButton } from "@/widgets/market-app/MarketRailButton";
import { railAppLayoutMenuEntries, railStackMenuEntries } from "./layoutMenuEntries";
import { RailAppTile } from "./RailAppTile";
import { RailSlot } from "./RailSlot";
import { RailStackPanel } from "./RailStackPanel";
import { RailStackTile } from "./RailStackTile";
import { applyRailDrop, railDropHint } from "./railDrop";
import { StackIcon } from "./StackIcon";
import { type RailDrag, useRailDrag } from "./useRailDrag";

/**
 * The pointer must travel 5 pixels before a drag begins, so a plain click still reaches the tile's
 * button.
 */
const ACTIVATION = { activationConstraint: { distance: 5 } };
/** Only near the ends of the rail, or the tiles would run away under the pointer. */
const AUTO_SCROLL = { threshold: { x: 0, y: 0.08 } };
/**
 * How long a dropped item goes without its flip key; after that it slides again like the others
 * when the order changes.
 */
const LANDED_MS = 400;

/** The installed apps, a click away from every page, as the viewer has arranged them. */
export default memo(function RailApps() {
  const { t } = useI18n();
  const { groups, isLoading } = useInstalledAppTiles();
  const tiles = [...groups.mine, ...groups.shared];
  // The layout is asked for with the ids of the apps there are, own ones before shared ones.
  const { layout, actions } = useRailLayout(tiles.map(({ id }) => id));
  // Holds an id, not the stack itself, so that the panel is drawn from the current layout after
  // each change.
  const [openStack, setOpenStack] = useState<{ id: string; isRenaming: boolean } | null>(null);
  // The key of the item dropped last, in the form `layoutItemKey` gives.
  const [landed, setLanded] = useState<string | null>(null);
  const group = useRef<HTMLDivElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  // Fingers scroll.
  const sensors = useSensors(useSensor(MouseSensor, ACTIVATION));

  // A second drop within the time clears the old timer first, so it can't end the new mark too
  // early.
  useEffect(() => {
    if (!landed) return;
    // The third argument is passed on to the callback, so this calls `setLanded(null)`.
    const timer = setTimeout(setLanded, LANDED_MS, null);
    return () => clearTimeout(timer);
  }, [landed]);

  // Applies the drop if there is a valid target, then decides what becomes of the open panel.
  // Without a target, or on "deny-pin", the layout stays as it is, but the panel may still close.
  const drop = ({ item, target, isPanelAway }: RailDrag) => {
    if (target && target.is !== "deny-pin") {
      // Made outside the updater, because the same id is needed again below to open the new stack.
      const newStackId = randomId("stack");
      // Works on the layout handed to the updater, not on the one this render has seen.
      actions.change((latest) => applyRailDrop(latest, item.ref, target, newStackId));
      // Must match `layoutItemKey`, for example "app:42" for the app 42, or the slot won't know
      // that it is meant.
      setLanded(`${item.ref.kind}:${item.ref.id}`);
      if (target.is === "merge") {
        // Two apps have become a stack, so it opens at once with its name ready for editing.
        // Returning here matters: for an app dragged out of a panel, the lines below would close
        // the new panel again.
        setOpenStack({ id: newStackId, isRenaming: true });
        return;
      }
    }
    // Only a drop back among the cells of the stack, or one on nothing while the panel is still in
    // view, leaves the panel open.
    const hasLeftPanel = isPanelAway || (target !== null && target.is !== "stack-insert");
    if (item.from === "panel" && hasLeftPanel) setOpenStack(null);
  };
  const { drag, ...dragging } = useRailDrag({
    layout,
    group,
    panel,
    onDrop: drop,
    openStackId: openStack?.id ?? null,
  });

  // Ids without a tile are dropped, so a stack of three apps of which one has no tile yields two
  // tiles, in the order of the stack.
  const tilesOf = (item: AppsLayoutItem) =>
    (item.type === "app" ? [item.id] : item.apps).flatMap((id) => tiles.find((tile) => tile.id === id) ?? []);
  const layoutEntriesOf = ({ id }: InstalledAppTile) => railAppLayoutMenuEntries(id, layout, actions);
  // Returns a handler, so it can be passed straight to menus and to the panel.
  const rename = (id: string) => () => setOpenStack({ id, isRenaming: true });

  // An item with no tile left gets no slot, but the others keep their index in the whole layout.
  // With [a, b, c] and no tile for a, the slots of b and c still carry 1 and 2.
  const slots = layout.flatMap((item, index) => {
    const [first, ...others] = tilesOf(item);
    if (!first) return [];
    const key = layoutItemKey(item);
    const isOpen = item.type === "stack" && openStack?.id === item.id;
    // Closes this stack if it is the open one; otherwise it replaces whichever was open.
    const toggle = () => setOpenStack(isOpen ? null : { id: item.id, isRenaming: false });
    const slot = (
      <RailSlot key={key} item={item} index={index} drag={drag} hasLanded={landed === key}>
        {item.type === "app" ? (
          <RailAppTile tile={first} isPinned={item.pinned === true} layoutEntries={layoutEntriesOf(first)} />
        ) : (
          <RailStackTile
            stack={item}
            tiles={[first, ...others]}
            isOpen={isOpen}
            panel={panel}
            menu={railStackMenuEntries(item, { onOpen: toggle, onRename: rename(item.id) }, actions)}
            onToggle={toggle}
          />
        )}
      </RailSlot>
    );
    return [{ key, slot, isPinned: item.pinned === true }];
  });
  // The two zones are cut from the finished slots, after the indexes have been given out.
  const pinned = slots.filter(({ isPinned }) => isPinned);
  const loose = slots.filter(({ isPinned }) => !isPinned);
  // Empty when the open stack is no longer in the layout; the panel then vanishes although
  // `openStack` still holds its id.
  const shownStack = openStack && findStack(layout, openStack.id);

  return (
    <DndContext sensors={sensors} accessibility={SILENT_DRAGGING} autoScroll={AUTO_SCROLL} {...dragging}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the arrow keys lead through its buttons */}
      <div
        ref={group}
        data-testid="rail-apps-group"
        onKeyDown={moveInGrid}
        className="flex min-h-0 w-full flex-1 flex-col items-center py-2"
      >
        <MarketRailButton />
        {isLoading && tiles.length === 0 && (
          <div data-testid="rail-apps-scroller" className="flex flex-col gap-2 pt-2">
            {[0, 1, 2].map((place) => (
              <Skeleton key={place} className="size-11 rounded-xl" />
            ))}
          </div>
        )}
        {pinned.length > 0 && <Zone name="pinned" slots={pinned} />}
        {pinned.length > 0 && loose.length > 0 && (
          // biome-ignore lint/a11y/useSemanticElements: a rule has a look of its own
          <div
            role="separator"
            aria-label={t("Выше — закреплённые")}
            data-rail-divider
            className="my-0.5 h-px w-6 shrink-0 bg-input"
          />
        )}
        {loose.length > 0 && <Zone name="loose" slots={loose} />}
      </div>
      {openStack && shownStack && (
        <RailStackPanel
          key={shownStack.id}
          ref={panel}
          stack={shownStack}
          tiles={tilesOf(shownStack)}
          group={group}
          drag={drag}
          isRenaming={openStack.isRenaming}
          menu={railStackMenuEntries(shownStack, { onRename: rename(shownStack.id) }, actions)}
          layoutEntriesOf={layoutEntriesOf}
          onStartRenaming={rename(shownStack.id)}
          onRenamed={(name) => {
            // Null means the name was left alone, so nothing is written, but editing ends all the
            // same.
            if (name !== null) actions.rename(shownStack.id, name);
            // Built on the latest state: if the panel has been closed meanwhile, null stays null
            // and it doesn't reopen.
            setOpenStack((open) => open && { ...open, isRenaming: false });
          }}
          onClose={() => setOpenStack(null)}
        />
      )}
      {createPortal(
        <DragOverlay dropAnimation={null}>
          {drag && <DragPreview layout={layout} drag={drag} tilesOf={tilesOf} />}
        </DragOverlay>,
        document.body,
      )}
    </DndContext>
  );
});

interface ZoneProps {
  name: "pinned" | "loose";
  slots: readonly { key: string; slot: ReactNode }[];
}

/**
 * One of the two lists, each scrolling on its own and animating its own changes of order.
 */
function Zone({ name, slots }: ZoneProps) {
  const list = useRef<HTMLDivElement>(null);
  // One string, such as "app:a stack:b", which changes exactly when a key is added, removed or
  // moved.
  const order = slots.map(({ key }) => key).join(" ");
  // The animation is switched off for viewers who prefer reduced motion.
  useFlipReorderAnimation(list, order, !usePrefersReducedMotion());
  return (
    <div
      ref={list}
      data-rail-zone={name}
      data-testid={name === "pinned" ? "rail-pinned-zone" : "rail-apps-scroller"}
      className={mergeClassNames(
        "flex w-full flex-col gap-2 overflow-y-auto py-2 [scrollbar-width:none]",
        // The pinned ones are the last to give way.
        name === "loose" ? "min-h-[60px] shrink-[1000]" : "min-h-0",
      )}
    >
      {slots.map(({ slot }) => slot)}
    </div>
  );
}

interface DragPreviewProps {
  layout: AppsLayout;
  drag: RailDrag;
  /**
   * Passed in, so the preview finds its tiles the same way as the slots do.
   */
  tilesOf(item: AppsLayoutItem): InstalledAppTile[];
}

/**
 * What follows the pointer: the icon of the dragged app or stack, and a hint when the target has
 * one.
 */
function DragPreview({ layout, drag: { item, target }, tilesOf }: DragPreviewProps) {
  const { ref } = item;
  // A dragged app is wrapped as a layout item of its own, also when it comes from a stack, so
  // `tilesOf` can serve both kinds.
  const tiles = tilesOf((ref.kind === "stack" && findStack(layout, ref.id)) || { type: "app", id: ref.id });
  const hint = target && railDropHint(layout, ref, target);
  return (
    <div className="pointer-events-none relative flex size-full items-center justify-center">
      <span className="scale-110 rounded-xl shadow-popover">
        {ref.kind === "stack" ? (
          <StackIcon tiles={tiles} size="rail" />
        ) : (
          tiles.map(({ id, avatarUrl, name }) => (
            <AppAvatar
              key={id}
              appId={id}
              avatarUrl={avatarUrl}
              fallbackName={name}
              className="size-11 rounded-xl text-sm"
            />
          ))
        )}
      </span>
      {hint && (
        <span className="absolute start-2 top-[calc(50%+30px)] whitespace-nowrap rounded-lg bg-foreground px-2.5 py-1 font-medium text-background text-xs">
          {hint}
        </span>
      )}
    </div>
  );
}
