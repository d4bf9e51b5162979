let isFinger = false;
let isKey = false;
let place: EventTarget | null = null;

const note = (event: Event) => {
  isFinger = "pointerType" in event && event.pointerType === "touch";
  isKey = event.type === "keydown";
  place = event.target;
};
window.addEventListener("pointerdown", note, true);
window.addEventListener("keydown", note, true);

/** `:focus-visible` can't tell: after a long press, which focuses nothing, browsers take the focus for a keyboard's. */
export const wasLastInputFinger = (): boolean => isFinger;

export const wasLastInputKey = (): boolean => isKey;

export const wasLastInputIn = (element: Element): boolean => place instanceof Node && element.contains(place);
