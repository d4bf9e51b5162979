import { ApiError } from "./ApiError";

/** An error whose message is a sentence for the user. All others speak to developers. */
export class ToldError extends Error {}

/** Why something failed, for the user: in our own words, in those of the service, or only that it did. */
export function failureText(error: unknown, fallback: string): string {
  if (error instanceof ToldError) return error.message;
  const words = error instanceof ApiError && error.status < 500 ? error.serverMessage?.trim() : "";
  // Some messages are only a code.
  return words && !/^[A-Z\d_]+$/.test(words) ? words : fallback;
}
