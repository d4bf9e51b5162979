import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { keepWords, readWords } from "@/shared/lib/storage/keptWords";
import {
  listLocalKeys,
  readLocal,
  readLocalJson,
  removeLocal,
  writeLocalJson,
} from "@/shared/lib/storage/localStore";
import { repeatVisits } from "./pageLife";

/**
 * What the end of a page must leave of its work, by id. Each has a key of its own: a tab sees the writes of others late,
 * and would undo them by writing a whole list.
 */
export function storeRecords<Stored extends { createdAt: number }>(
  prefix: string,
  lifeMs: number,
  parse: (value: unknown) => Stored | null,
) {
  const keyOf = (id: string) => prefix + id;

  /** A killed browser has forgotten what it wrote last. */
  const restore = async () => {
    const lost = [...(await readWords(prefix))].filter(
      ([id, { value }]) => (readLocal(keyOf(id)) === null) !== (value === null),
    );
    for (const [id, { value }] of lost) {
      if (value === null) removeLocal(keyOf(id));
      else writeLocalJson(keyOf(id), value);
    }
    if (lost.length > 0) repeatVisits();
  };
  restore().catch(() => {});
  registerResetStep(() => listLocalKeys(prefix).forEach(removeLocal), "typed");

  return {
    keyOf,
    write(id: string, record: Stored): void {
      writeLocalJson(keyOf(id), record);
      keepWords(keyOf(id), record);
    },
    remove(id: string): void {
      removeLocal(keyOf(id));
      keepWords(keyOf(id), null);
    },
    /** The oldest first. */
    list(now = Date.now()): Stored[] {
      const records: Stored[] = [];
      for (const key of listLocalKeys(prefix)) {
        const record = parse(readLocalJson(key));
        if (!record || now - record.createdAt > lifeMs) removeLocal(key);
        else records.push(record);
      }
      return records.sort((a, b) => a.createdAt - b.createdAt);
    },
  };
}
