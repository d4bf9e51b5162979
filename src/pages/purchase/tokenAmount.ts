const MAX_DIGITS = 12;

const digitsOf = (text: string) => text.replace(/\D/g, "");

/** Whole tokens; null for none. */
export const parseTokenAmount = (text: string): number | null =>
  Number(digitsOf(text).slice(0, MAX_DIGITS)) || null;

/** Keeps the caret before the same digits when the text is grouped anew. */
export function holdCaret(input: HTMLInputElement): void {
  const behind = digitsOf(input.value.slice(input.selectionEnd ?? undefined)).length;
  queueMicrotask(() => {
    let place = input.value.length;
    while (place > 0 && digitsOf(input.value.slice(place)).length < behind) place--;
    input.setSelectionRange(place, place);
  });
}
