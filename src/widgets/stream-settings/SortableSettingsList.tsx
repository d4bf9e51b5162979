import { closestCenter, DndContext, PointerSensor, useSensor, useSensors } from "@dnd-kit/core";
import { SortableContext, useSortable, verticalListSortingStrategy } from "@dnd-kit/sortable";
import { createContext, type ReactNode, use } from "react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { SettingsList, SettingsListDragHandle } from "@/shared/ui/settings/SettingsList";
import { SILENT_DRAGGING } from "@/shared/ui/silentDragging";

const DRAG_START_PX = 4;

const StepContext = createContext<(id: string, by: 1 | -1) => void>(() => {});

interface SortableSettingsListProps {
  /** Of the rows, in their order. */
  ids: readonly string[];
  /** Puts one row where another stands. */
  onMove: (id: string, targetId: string) => void;
  children: ReactNode;
}

/** Rows are moved by their handles, with the pointer or with the arrow keys. */
export function SortableSettingsList({ ids, onMove, children }: SortableSettingsListProps) {
  const sensors = useSensors(useSensor(PointerSensor, { activationConstraint: { distance: DRAG_START_PX } }));
  const step = (id: string, by: 1 | -1) => {
    const target = ids[ids.indexOf(id) + by];
    if (target !== undefined) onMove(id, target);
  };
  if (ids.length === 0) return null;
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      modifiers={[({ transform }) => ({ ...transform, x: 0 })]}
      accessibility={SILENT_DRAGGING}
      onDragEnd={({ active, over }) => {
        if (over && over.id !== active.id) onMove(String(active.id), String(over.id));
      }}
    >
      <SortableContext items={[...ids]} strategy={verticalListSortingStrategy}>
        <StepContext value={step}>
          <SettingsList className="mb-2 overflow-visible">{children}</SettingsList>
        </StepContext>
      </SortableContext>
    </DndContext>
  );
}

interface SortableSettingsRowProps {
  id: string;
  handleLabel: string;
  /** Switched off. */
  isDimmed: boolean;
  className?: string;
  children: ReactNode;
}

export function SortableSettingsRow({
  id,
  handleLabel,
  isDimmed,
  className,
  children,
}: SortableSettingsRowProps) {
  const step = use(StepContext);
  const { setNodeRef, setActivatorNodeRef, listeners, transform, transition, isDragging } = useSortable({
    id,
  });
  return (
    <div
      ref={setNodeRef}
      style={{ transform: transform ? `translateY(${transform.y}px)` : undefined, transition }}
      className={mergeClassNames(
        "group/row flex touch-pan-y items-start gap-1.5 p-1.5 first:rounded-t-xl last:rounded-b-xl hover:bg-accent",
        isDimmed && "opacity-50",
        isDragging && "relative z-sticky rounded-xl bg-card opacity-85 shadow-popover hover:bg-card",
        className,
      )}
    >
      <SettingsListDragHandle
        ref={setActivatorNodeRef}
        label={handleLabel}
        {...listeners}
        onKeyDown={(event) => {
          if (event.key !== "ArrowDown" && event.key !== "ArrowUp") return;
          event.preventDefault();
          step(id, event.key === "ArrowDown" ? 1 : -1);
        }}
        className="mt-0.5"
      />
      {children}
    </div>
  );
}
