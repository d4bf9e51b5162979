import { createAbortError } from "../async/abort";
import { runInTurn } from "../async/runInTurn";
import { sendOnline } from "../platform/waitForOnline";
import { NoAnswerError } from "./answer";

/** As many seconds, at least, may a line that is there carry nothing. */
const TRIES = 60;

/** What each field is to be in the end. */
const wanted = new Map<string, () => Promise<unknown>>();

/**
 * For what may be told twice without harm, as a status or a pin: without a line it waits for one, as long as its page
 * lives. Of several changes of one field only the last is told: those before it end as cancelled, sent or not, and what
 * they have shown is not to be taken back then. Fields of one `queue` are sent in the order in which they were changed.
 */
export async function saveOnline<Saved>(
  field: string,
  save: () => Promise<Saved>,
  queue = field,
): Promise<Saved> {
  wanted.set(field, save);
  const isOvertaken = () => wanted.get(field) !== save;
  const trySave = async (isLast: boolean) => {
    if (isOvertaken()) throw createAbortError();
    try {
      return { saved: await save() };
    } catch (error) {
      if (isLast || !(error instanceof NoAnswerError)) throw error;
      return null;
    }
  };
  const outcome = runInTurn(`save|${queue}`, (_, signal) => sendOnline(trySave, signal, TRIES));
  await outcome.catch(() => {});
  if (isOvertaken()) throw createAbortError();
  wanted.delete(field);
  return (await outcome).saved;
}
