import { type ChangeEvent, type KeyboardEvent, useRef } from "react";
import { digitsOf } from "../text/plainDigits";
import { readWholeNumber } from "../text/typedNumber";
import { formatGroupedInteger } from "./formatMoney";

interface TokenFieldOptions {
  value: number | null;
  onChange(value: number | null): void;
  maxDigits?: number;
}

/** Whoever types on later has seen that there is no point. */
const POINT_MS = 1000;

/** So has whoever moves the caret. */
const CARET_KEYS = /^(Arrow|Home$|End$|Delete$)/;

/** What makes a text field one for whole tokens: it shows their thousands, and takes no point. */
export function useTokenField({ value, onChange, maxDigits = 12 }: TokenFieldOptions) {
  const shown = value === null ? "" : formatGroupedInteger(value);
  /** A point that was typed, with the digits behind it: "60000,5" must not become 600 005. */
  const refused = useRef({ text: "", until: 0 });
  const forget = () => {
    refused.current.until = 0;
  };
  return {
    inputMode: "numeric",
    autoComplete: "off",
    value: shown,
    onChange({ currentTarget: input, nativeEvent }: ChangeEvent<HTMLInputElement>) {
      const added = input.value.startsWith(shown) ? input.value.slice(shown.length) : null;
      const hidden = Date.now() < refused.current.until ? refused.current.text : "";
      const text = added === null ? input.value : shown + hidden + added;
      const next = readWholeNumber(text, maxDigits);
      const isShownSo = next !== null && next === value;
      refused.current = {
        text: (isShownSo && /[,.٫]\p{Nd}*$/u.exec(text)?.[0]) || "",
        until: Date.now() + POINT_MS,
      };
      holdCaret(
        input,
        nativeEvent instanceof InputEvent && nativeEvent.inputType === "deleteContentBackward",
      );
      onChange(next);
    },
    onKeyDown({ key }: KeyboardEvent) {
      if (CARET_KEYS.test(key)) forget();
    },
    onBlur: forget,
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
