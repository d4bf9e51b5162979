import { type ChangeEvent, type KeyboardEvent, useRef } from "react";
import { digitsOf } from "../text/plainDigits";
import { readWholeNumber } from "../text/typedNumber";
import { formatGroupedInteger } from "./formatMoney";

interface TokenFieldOptions {
  value: number | null;
  onChange(value: number | null): void;
  maxDigits?: number;
}

const POINT = /[,.٫]\p{Nd}*$/u;

/** Two digits behind a point belong to it, however late they come. Whoever types on later has seen that there is none. */
const POINT_MS = 1000;

/** So has whoever moves the caret, deletes or types over what he has selected. */
const CARET_KEYS = /^(Arrow|Home$|End$|Delete$|Backspace$)/;

/** What makes a text field one for whole tokens: it shows their thousands, and takes no point. */
export function useTokenField({ value, onChange, maxDigits = 12 }: TokenFieldOptions) {
  const shown = value === null ? "" : formatGroupedInteger(value);
  /** What was typed, with a point that isn't shown and the digits behind it: "60000,5" must not become 600 005. */
  const typed = useRef<{ whole: number | null; point: string; at: number }>({
    whole: null,
    point: "",
    at: 0,
  });
  const forget = () => {
    typed.current.point = "";
  };
  return {
    inputMode: "numeric",
    autoComplete: "off",
    value: shown,
    onChange({ currentTarget: input, nativeEvent }: ChangeEvent<HTMLInputElement>) {
      const { whole, point, at } = typed.current;
      const caret = input.selectionEnd ?? input.value.length;
      const behind = input.value.slice(caret);
      const added = !behind && input.value.startsWith(shown) ? input.value.slice(shown.length) : "";
      // An owner of the field may show nothing for 0.
      const goesOn = added !== "" && whole === (value ?? 0);
      const isHidden = goesOn && (point.length < 3 || Date.now() < at + POINT_MS);
      const text = isHidden ? `${whole}${point}${added}` : input.value.slice(0, caret);
      const read = readWholeNumber(text, maxDigits);
      const next = readWholeNumber(`${read ?? ""}${behind}`, maxDigits);
      const isRefused = !behind && read === readWholeNumber(text.replace(POINT, ""), maxDigits);
      typed.current = { whole: next, point: (isRefused && POINT.exec(text)?.[0]) || "", at: Date.now() };
      holdCaret(
        input,
        nativeEvent instanceof InputEvent && nativeEvent.inputType === "deleteContentBackward",
      );
      onChange(next);
    },
    onKeyDown({ key, currentTarget: input }: KeyboardEvent<HTMLInputElement>) {
      if (CARET_KEYS.test(key) || input.selectionStart !== input.selectionEnd) forget();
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
