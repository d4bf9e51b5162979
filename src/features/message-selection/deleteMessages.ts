import { translate } from "@/shared/lib/i18n/translate";
import { offerUndo, type Undoable } from "@/shared/lib/offerUndo";
import type { MessageSnapshot } from "./store";

/** The messages go together, and come back together. */
export async function deleteMessages(snapshots: readonly MessageSnapshot[]): Promise<void> {
  const undoables: Undoable[] = [];
  await Promise.all(snapshots.map(({ remove }) => remove?.((_text, undoable) => undoables.push(undoable))));
  const [first] = undoables;
  if (!first) return;
  offerUndo(translate(undoables.length > 1 ? "Сообщения удалены" : "Сообщение удалено"), {
    ...first,
    undo() {
      for (const { undo } of undoables) undo();
    },
    commit: () => Promise.all(undoables.map(({ commit }) => commit())),
  });
}
