import { translate } from "../i18n/translate";
import { isBrowserOffline } from "../platform/useIsOnline";
import { ApiError } from "./ApiError";
import { NoAnswerError } from "./answer";

/** An error whose message is a sentence for the user. All others speak to developers. */
export class ToldError extends Error {}

/** For what isn't sent by itself when the line is back. Null where a line is there. */
export const noLineText = (error: unknown): string | null =>
  error instanceof NoAnswerError && isBrowserOffline()
    ? translate("Нет сети — повторите, когда она появится")
    : null;

/** Null for an error that has nothing to say to the user itself. */
export const toldText = (error: unknown): string | null =>
  error instanceof ToldError ? error.message : noLineText(error);

/** Why something failed, for the user: in our own words, in those of the service, or only that it did. */
export function failureText(error: unknown, fallback: string): string {
  const words = error instanceof ApiError && error.status < 500 ? error.serverMessage?.trim() : "";
  // Some messages are only a code.
  return toldText(error) ?? (words && !/^[A-Z\d_]+$/.test(words) ? words : fallback);
}
