const SHOW_MS = 75;
/** The straight way to the actions of a message leads over the one above it. */
const HAND_OVER_MS = 200;

let pointed: Element | null = null;
let next: Element | null = null;
let timer: ReturnType<typeof setTimeout>;

/** Marks the one message that shows its actions; another gets them only when the pointer stays there. */
export function pointAt(message: Element | null): void {
  if (message === next) return;
  next = message;
  clearTimeout(timer);
  if (message === pointed) return;
  timer = setTimeout(
    () => {
      pointed?.removeAttribute("data-pointed");
      message?.setAttribute("data-pointed", "");
      pointed = message;
    },
    pointed ? HAND_OVER_MS : SHOW_MS,
  );
}
