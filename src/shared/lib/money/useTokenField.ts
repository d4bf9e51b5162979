import { type ChangeEvent, useRef } from "react";
import { digitsOf } from "../text/plainDigits";
import { readWholeNumber } from "../text/typedNumber";
import { formatGroupedInteger } from "./formatMoney";

interface TokenFieldOptions {
  value: number | null;
  onChange(value: number | null): void;
  maxDigits?: number;
}

/** What makes a text field one for whole tokens: it shows their thousands, and takes no point. */
export function useTokenField({ value, onChange, maxDigits = 12 }: TokenFieldOptions) {
  const shown = value === null ? "" : formatGroupedInteger(value);
  /** A point that was typed, with the digits behind it: "60000,5" must not become 600 005. */
  const refused = useRef("");
  return {
    inputMode: "numeric",
    autoComplete: "off",
    value: shown,
    onChange({ currentTarget: input, nativeEvent }: ChangeEvent<HTMLInputElement>) {
      const added = input.value.startsWith(shown) ? input.value.slice(shown.length) : null;
      const text = added === null ? input.value : shown + refused.current + added;
      const next = readWholeNumber(text, maxDigits);
      refused.current = next === value ? (/[,.٫].*/.exec(text)?.[0] ?? "") : "";
      holdCaret(
        input,
        nativeEvent instanceof InputEvent && nativeEvent.inputType === "deleteContentBackward",
      );
      onChange(next);
    },
    onBlur() {
      refused.current = "";
    },
  } as const;
}

/**
 * Keeps the caret before the same digits when the text is grouped anew. Whoever deletes backwards goes on before the
 * space between them, which comes back each time.
 */
function holdCaret(input: HTMLInputElement, isBackwards: boolean): void {
  const behind = countDigits(input.value.slice(input.selectionEnd ?? undefined));
  queueMicrotask(() => {
    let place = input.value.length;
    while (place > 0 && countDigits(input.value.slice(place)) < behind) place--;
    if (isBackwards && place > 0 && countDigits(input.value.charAt(place - 1)) === 0) place--;
    input.setSelectionRange(place, place);
  });
}

const countDigits = (text: string) => digitsOf(text).length;
