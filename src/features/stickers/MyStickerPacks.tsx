/*
 * Shows the viewer's sticker packs in two groups, those in use and those not, and lets the first
 * group be reordered. The query's state decides between a message, a placeholder and the lists.
 * Dragging and the arrow keys both end in one move function, which sends the complete new order of
 * ids and announces the new place to screen readers. The order shown comes from the packs passed
 * in, with no copy kept here.
 */
import { closestCenter, DndContext, PointerSensor, useSensor, useSensors } from "@dnd-kit/core";
import { arrayMove, SortableContext, useSortable, verticalListSortingStrategy } from "@dnd-kit/sortable";
import { GripVertical, Sticker } from "lucide-react";
import { useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { EmptyState } from "@/shared/ui/EmptyState";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { SILENT_DRAGGING } from "@/shared/ui/silentDragging";
import { isStickerApiUnavailable } from "./api";
import { useReorderStickerPacks } from "./mutations";
import { useMyStickerPacks } from "./queries";
import type { StickerPack } from "./records";
import { StickerPackRow, StickerPackRowsLoading } from "./StickerPackRow";

/**
 * A shorter movement of the pointer on the handle doesn't start a drag.
 */
const DRAG_START_PX = 4;

/** The viewer's packs in the order of the sticker panel, and under them his own that he doesn't use. */
export function MyStickerPacks() {
  const { t } = useI18n();
  const { data: packs, error, isPending, refetch } = useMyStickerPacks();
  // Asked before the other states, since trying again can't help where the server has no stickers.
  if (isStickerApiUnavailable(error)) {
    return <EmptyState icon={Sticker} title={t("Стикеры пока недоступны на этом сервере")} />;
  }
  if (isPending) return <StickerPackRowsLoading label={t("Загружаем паки")} />;
  // Tests the data and not the error, so packs that are already loaded stay visible when a later
  // refresh fails.
  if (!packs) {
    return <LoadErrorState title={t("Не удалось загрузить стикеры")} onRetry={() => void refetch()} />;
  }
  if (packs.length === 0) {
    return <EmptyState icon={Sticker} title={t("Добавьте паки стикеров из каталога")} />;
  }
  // Filtering keeps the order of the answer within both groups.
  const installed = packs.filter(({ isInstalled }) => isInstalled);
  const unused = packs.filter(({ isInstalled }) => !isInstalled);
  return (
    <>
      {installed.length > 0 && <InstalledPacks packs={installed} />}
      {unused.length > 0 && (
        <section aria-label={t("Ваши паки не в наборе")}>
          <h3 className="px-1.5 pt-3 pb-1 font-medium text-muted-foreground text-xs">
            {t("Ваши паки не в наборе")}
          </h3>
          {unused.map((pack) => (
            <StickerPackRow
              key={pack.id}
              pack={pack}
              handle={installed.length > 0 && <span className="w-6 shrink-0" />}
            />
          ))}
        </section>
      )}
    </>
  );
}

function InstalledPacks({ packs }: { packs: StickerPack[] }) {
  const { mutate: reorder } = useReorderStickerPacks();
  const sensors = useSensors(useSensor(PointerSensor, { activationConstraint: { distance: DRAG_START_PX } }));
  // The last move in words, read out by the status element below.
  const [told, setTold] = useState("");
  const ids = packs.map(({ id }) => id);

  function move(from: number, to: number) {
    const pack = packs[from];
    // Covers a step beyond either end as well as a drop outside the list, where indexOf gives -1
    // and no pack is found.
    if (!pack || !packs[to] || from === to) return;
    // Takes the pack out and puts it in at its new index: a, b, c with a move from 0 to 2 becomes
    // b, c, a.
    reorder(arrayMove(ids, from, to));
    // Places count from 1 for the listener, so index 2 of three packs is told as 3/3.
    setTold(`${pack.title}, ${to + 1}/${packs.length}`);
  }
  // The modifier sets the sideways shift to 0, so a row moves only up and down. An arrow key
  // passes its step through the same move as a drop does.
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      modifiers={[({ transform }) => ({ ...transform, x: 0 })]}
      accessibility={SILENT_DRAGGING}
      onDragEnd={({ active, over }) => move(ids.indexOf(String(active.id)), ids.indexOf(String(over?.id)))}
    >
      <SortableContext items={ids} strategy={verticalListSortingStrategy}>
        {packs.map((pack, index) => (
          <SortablePackRow key={pack.id} pack={pack} onStep={(by) => move(index, index + by)} />
        ))}
      </SortableContext>
      <span role="status" className="sr-only">
        {told}
      </span>
    </DndContext>
  );
}

function SortablePackRow({ pack, onStep }: { pack: StickerPack; onStep: (by: 1 | -1) => void }) {
  const { t } = useI18n();
  // The row is what moves and is measured, while the listeners sit on the handle, so the rest of
  // the row doesn't start a drag.
  const { setNodeRef, setActivatorNodeRef, listeners, transform, transition, isDragging } = useSortable({
    id: pack.id,
  });
  // Only the vertical shift is used; the scale in the transform is left out, so rows keep their
  // size while others pass.
  return (
    <StickerPackRow
      pack={pack}
      ref={setNodeRef}
      style={{ transform: transform ? `translateY(${transform.y}px)` : undefined, transition }}
      className={isDragging ? "relative z-sticky opacity-80" : undefined}
      handle={
        <button
          ref={setActivatorNodeRef}
          type="button"
          aria-label={t("Перетащить пак «{{title}}»", { title: pack.title })}
          className="flex h-9 w-6 shrink-0 cursor-grab touch-none items-center justify-center rounded-md text-faint-foreground outline-none hover:text-foreground focus-visible:focus-ring"
          {...listeners}
          onKeyDown={(event) => {
            if (event.key !== "ArrowDown" && event.key !== "ArrowUp") return;
            // Otherwise the arrow key would scroll the list as well.
            event.preventDefault();
            onStep(event.key === "ArrowDown" ? 1 : -1);
          }}
        >
          <GripVertical aria-hidden className="size-4" />
        </button>
      }
    />
  );
}
