/*
 * Shows the apps of one open stack in a popover beside the rail, with a title that can be edited,
 * a menu and a grid of draggable cells. The popover is open for as long as it is mounted; closing
 * means calling `onClose`, upon which the parent takes it away. Requests to close are therefore
 * sorted here, and those that come from a drag, from renaming or from the rail itself are refused.
 * The drag state comes from the parent and goes on to each cell, which draws the bar where
 * something would be dropped.
 */
import { useDraggable } from "@dnd-kit/core";
import { Ellipsis, Pin } from "lucide-react";
import type { ReactNode, RefObject } from "react";
import { markAppSeen } from "@/entities/apps/newAppsStore";
import { useAppOp } from "@/entities/apps/operationsStore";
import type { AppsLayoutStack } from "@/entities/apps-layout/model";
import { stackDisplayName } from "@/entities/apps-layout/useRailLayout";
import { DropdownMenuEntries } from "@/features/apps/AppMenuEntries";
import type { AppMenuEntry } from "@/features/apps/menuEntries";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { useInstalledAppActions } from "@/features/apps/useInstalledAppActions";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from "@/shared/ui/DropdownMenu";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { moveInGrid } from "@/shared/ui/moveInGrid";
import { Popover, PopoverContent } from "@/shared/ui/Popover";
import { AppTileMenu } from "./AppTileMenu";
import { MarkedAppIcon } from "./MarkedAppIcon";
import { nameFieldIn, StackTitleEditor } from "./StackTitleEditor";
import type { RailDrag, RailDragItem } from "./useRailDrag";

interface RailStackPanelProps {
  stack: AppsLayoutStack;
  tiles: readonly InstalledAppTile[];
  /**
   * The whole rail; it gives the panel its horizontal place, and focus moving into it doesn't
   * close the panel.
   */
  group: RefObject<HTMLElement | null>;
  /**
   * Shared with the parent, which hands it to the drag tracking; here it also helps to find the
   * name field.
   */
  ref: RefObject<HTMLDivElement | null>;
  /**
   * While it says the panel is away, the content turns invisible and lets the pointer through but
   * stays mounted, since the cell being dragged lives inside it.
   */
  drag: RailDrag | null;
  isRenaming: boolean;
  /**
   * May start renaming, so when it closes focus goes to the name field if there is one, and to the
   * usual place otherwise.
   */
  menu: readonly AppMenuEntry[];
  layoutEntriesOf(tile: InstalledAppTile): readonly AppMenuEntry[];
  onStartRenaming(): void;
  /** Null: it keeps its name. */
  onRenamed(name: string | null): void;
  onClose(): void;
}

/** The apps of an open stack, beside the rail. */
export function RailStackPanel({
  stack,
  tiles,
  group,
  ref,
  drag,
  isRenaming,
  menu,
  layoutEntriesOf,
  onStartRenaming,
  onRenamed,
  onClose,
}: RailStackPanelProps) {
  const { t } = useI18n();
  // For display only; the editor gets the stored `stack.name`.
  const name = stackDisplayName(stack.name);
  // Looked up on each call, because the tile may move or be replaced while the panel is open. The
  // id is escaped since it becomes part of a selector.
  const ownTile = () => group.current?.querySelector(`[data-rail-slot="stack:${CSS.escape(stack.id)}"]`);
  // A made-up anchor with no width: it takes its horizontal place from the right edge of the rail
  // and its vertical one from the stack's tile. With the rail ending at 64 and a tile 44 high at
  // 200, the rectangle is (64, 200, 0, 44); the offsets below then put the panel at 72 and 190,
  // unless it has to avoid the edge of the window.
  const anchor = {
    getBoundingClientRect() {
      // Without a tile the anchor falls back to the top of the window instead of throwing.
      const { top = 0, height = 0 } = ownTile()?.getBoundingClientRect() ?? {};
      return new DOMRect(group.current?.getBoundingClientRect().right, top, 0, height);
    },
  };
  return (
    <Popover
      open
      onOpenChange={(_, details) => {
        // Called when the popover wants to close; the reason and the event behind it decide
        // whether it may.
        const { reason, event } = details;
        // When focus leaves, `relatedTarget` is the element that receives it, whereas `target`
        // would be the one that loses it. For a press, `target` is what was pressed.
        const goal = event instanceof FocusEvent ? event.relatedTarget : event.target;
        // False if the goal isn't a node, as when focus leaves for nowhere, and not true either if
        // the place isn't there; both let the panel close.
        const isIn = (place?: Element | null) => goal instanceof Node && place?.contains(goal);
        const isKept =
          drag !== null ||
          (reason === "escape-key" && isRenaming) ||
          // The stack's own tile closes the panel by itself, and who takes hold of another one may drag it here.
          (reason === "outside-press" && isIn(ownTile())) ||
          (reason === "focus-out" && isIn(group.current));
        // Cancelling refuses the request. During a drag nothing closes the panel from here; the
        // drop decides about it.
        if (isKept) details.cancel();
        else onClose();
      }}
    >
      <PopoverContent
        ref={ref}
        data-testid="rail-stack-panel"
        aria-label={t("Стопка «{{name}}»", { name })}
        anchor={anchor}
        side="right"
        align="start"
        sideOffset={8}
        alignOffset={-10}
        collisionPadding={8}
        className={mergeClassNames(
          "w-[min(352px,calc(100vw-100px))] gap-1.5 rounded-2xl p-3",
          drag?.isPanelAway && "pointer-events-none opacity-0",
        )}
      >
        <div className="flex h-8 shrink-0 items-center gap-2 pl-1">
          {isRenaming ? (
            <StackTitleEditor name={stack.name} onDone={onRenamed} />
          ) : (
            <button
              type="button"
              title={t("Переименовать")}
              onClick={onStartRenaming}
              className="min-w-0 truncate rounded-sm font-semibold outline-none focus-visible:focus-ring"
            >
              {name}
            </button>
          )}
          {stack.pinned && (
            <span role="img" aria-label={t("Стопка закреплена")} title={t("Стопка закреплена")}>
              <Pin aria-hidden className="size-3 fill-current text-faint-foreground" />
            </span>
          )}
          <span className="rounded-full bg-accent px-1.5 font-semibold text-2xs text-muted-foreground leading-4">
            {tiles.length}
          </span>
          <DropdownMenu>
            <DropdownMenuTrigger
              aria-label={t("Действия со стопкой")}
              title={t("Действия со стопкой")}
              render={<Button variant="ghost" size="icon" className="ml-auto rounded-full" />}
            >
              <Ellipsis aria-hidden />
            </DropdownMenuTrigger>
            <DropdownMenuContent
              align="end"
              className="min-w-56"
              finalFocus={() => nameFieldIn(ref.current) ?? true}
            >
              <DropdownMenuEntries entries={menu} />
            </DropdownMenuContent>
          </DropdownMenu>
        </div>
        {/* biome-ignore lint/a11y/noStaticElementInteractions: the arrow keys lead through its buttons */}
        <div onKeyDown={moveInGrid} className="grid grid-cols-[repeat(auto-fill,minmax(76px,1fr))]">
          {tiles.map((tile) => (
            <StackCell
              key={tile.id}
              tile={tile}
              index={stack.apps.indexOf(tile.id)}
              drag={drag}
              layoutEntries={layoutEntriesOf(tile)}
              onClose={onClose}
            />
          ))}
        </div>
      </PopoverContent>
    </Popover>
  );
}

interface StackCellProps {
  tile: InstalledAppTile;
  /**
   * The place in `stack.apps`, not in the grid: the two differ once an app of the stack has no
   * tile.
   */
  index: number;
  drag: RailDrag | null;
  layoutEntries: readonly AppMenuEntry[];
  onClose(): void;
}

/**
 * One app in the grid: a button that opens it, a handle to drag it by and a target for others
 * being sorted.
 */
function StackCell({ tile, index, drag, layoutEntries, onClose }: StackCellProps) {
  const { id, name, url } = tile;
  const { open } = useInstalledAppActions();
  const isBusy = useAppOp(id) !== null;
  // "panel" tells the drop where the app came from; only then may the drop close the panel.
  const data: RailDragItem = { ref: { kind: "app", id }, from: "panel" };
  // The prefix keeps this id apart from those of the rail's slots, which begin with "rail:",
  // within the same drag context.
  const { setNodeRef, listeners, isDragging } = useDraggable({
    id: `panel:app:${id}`,
    data,
    disabled: isBusy,
  });
  const target = drag?.target;
  // Only the cell named by the target draws a bar, and only while an app is being placed within a
  // stack.
  const edge = target?.is === "stack-insert" && target.barAppId === id ? target.barEdge : null;
  return (
    <CellFrame edge={edge}>
      <AppTileMenu tile={tile} layoutEntries={layoutEntries}>
        <button
          type="button"
          ref={setNodeRef}
          {...listeners}
          data-testid="rail-stack-cell"
          data-stack-cell={id}
          data-stack-index={index}
          disabled={isBusy}
          onClick={() => {
            // Closes the panel first, so it isn't left lying over the app that opens.
            onClose();
            open(tile);
          }}
          onPointerEnter={() => markAppSeen(id)}
          className={mergeClassNames(
            "flex w-full min-w-0 flex-col items-center gap-1.5 rounded-xl px-1 pt-2.5 pb-2 outline-none transition-colors duration-hover hover:bg-accent focus-visible:focus-ring",
            !url && "opacity-60",
            isDragging && "opacity-30",
          )}
        >
          <MarkedAppIcon tile={tile} size="rail" />
          <span className="wrap-break-word line-clamp-2 h-7 w-full text-center text-tiny">{name}</span>
        </button>
      </AppTileMenu>
    </CellFrame>
  );
}

/**
 * Kept outside the button, so the bar stays fully visible when the cell is faded by its own drag.
 * The bar sits half its width, 1.5 of 3 pixels, beyond the edge and so is centred on the border
 * between two cells.
 */
const CellFrame = ({ edge, children }: { edge: "start" | "end" | null; children: ReactNode }) => (
  <div className="relative min-w-0">
    {children}
    {edge && (
      <span
        data-testid="rail-drop-bar"
        className={mergeClassNames(
          "absolute inset-y-3 w-[3px] rounded-full bg-primary",
          edge === "start" ? "-start-[1.5px]" : "-end-[1.5px]",
        )}
      />
    )}
  </div>
);
