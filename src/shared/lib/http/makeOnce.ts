import { isAbortError, sleepWithSignal } from "../async/abort";
import { translate } from "../i18n/translate";
import { isBrowserOffline } from "../platform/useIsOnline";
import { ApiError } from "./ApiError";
import { ForeignPageError, NoAnswerError } from "./answer";
import { ToldError } from "./failureText";

/** So long a slow service may need to store what it was sent before the line broke. */
export const ON_ITS_WAY_MS = 3500;

/**
 * For what the service makes anew with every request. When no answer came it may be there all the same: `find` asks the
 * service for it, so that a second press makes no second one. Without `find`, or when that fails too, only the user can
 * tell.
 */
export async function makeOnce<Made>(
  make: () => Promise<Made>,
  find?: () => Promise<Made | null | undefined>,
  /** The service may be at it for minutes: that nothing is found proves nothing. */
  { isSlow = false } = {},
): Promise<Made> {
  const wasOffline = isBrowserOffline();
  try {
    return await make();
  } catch (error) {
    if (wasOffline || !mayBeDone(error)) throw error;
    try {
      if (!find) throw error;
      const made = (await find()) ?? (await sleepWithSignal(ON_ITS_WAY_MS).then(find));
      if (made !== null && made !== undefined) return made;
      if (isSlow) throw error;
    } catch (failure) {
      if (isAbortError(failure)) throw failure;
      throw new ToldError(translate("Ответ не пришёл. Проверьте, прежде чем повторять"), { cause: error });
    }
    throw error;
  }
}

/** For what may be done twice, such as a setting: it is done again when no answer came. */
export async function saveSurely<Saved>(save: () => Promise<Saved>): Promise<Saved> {
  const saveOnce = async () => ({ saved: await save() });
  return (await makeOnce(saveOnce, saveOnce)).saved;
}

/**
 * For `makeOnce`: the entry of the newest list that wasn't there `before`, and bears what was sent. Null: nobody knows
 * what was there, which is no reason to make nothing.
 */
export const findNew =
  <Entry extends { id: string }>(
    before: readonly { id: string }[] | null,
    list: () => Promise<readonly Entry[]>,
    isSent: (entry: Entry) => boolean,
  ) =>
  async (): Promise<Entry | undefined> => {
    if (!before) throw new Error("The list couldn't be had before");
    const known = new Set(before.map(({ id }) => id));
    return (await list()).find((entry) => !known.has(entry.id) && isSent(entry));
  };

/** Nobody knows whether the service did what it was asked. What names a code has failed: a gateway that gives up names none. */
export const mayBeDone = (error: unknown): boolean =>
  (error instanceof NoAnswerError && !(error instanceof ForeignPageError)) ||
  (error instanceof ApiError && (error.status === 502 || error.status === 504) && !error.errorCode) ||
  (error instanceof Error && error.name === "TimeoutError");
