import { getHotkeyPlatform } from "../platform/operatingSystem";

const FIELDS = 'input:not([type="radio"], [type="checkbox"]), textarea, select';

/** A field that takes text, where keys mean letters and the moves of a caret. */
export function takesText(target: EventTarget | null): target is HTMLElement {
  return target instanceof HTMLElement && (target.isContentEditable || target.matches(FIELDS));
}

/** The same without the message composer: the focus rests there all day, so Escape must get past it. */
export function isTypingTarget(target: EventTarget | null): boolean {
  return takesText(target) && !target.matches("[data-thread-composer]");
}

/** A space presses the control that has the focus. Accents and other scripts begin with a key that is no letter yet. */
export function writesText(event: KeyboardEvent): boolean {
  const { key, ctrlKey, metaKey, altKey } = event;
  if (event.getModifierState("AltGraph")) return key.length === 1;
  return (
    !ctrlKey &&
    !metaKey &&
    !altKey &&
    key !== " " &&
    (key.length === 1 || key === "Dead" || key === "Process")
  );
}

/** With Option a Mac writes signs, as « and ˚. */
export const writesSign = (
  { altKey, key }: Pick<KeyboardEvent, "altKey" | "key">,
  platform = getHotkeyPlatform(),
): boolean => platform === "mac" && altKey && (key.length === 1 || key === "Dead");
