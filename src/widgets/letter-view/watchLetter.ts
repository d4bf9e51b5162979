import { writesText } from "@/shared/lib/hotkeys/isTypingTarget";
import { insertText, paste } from "@/shared/lib/hotkeys/strayTyping";

export const SMALLEST_LETTER = 40;
/** Letters beyond it scroll in their frame. */
const TALLEST = 20_000;
/** A letter can answer to the height of its frame by another one, and would never come to rest. */
const MAX_ANSWERS = 2;
const ANSWERS_WITHIN_MS = 1000;

/** Keeps a frame as high as the letter in it, and leads its keys and its links to places in it to the page around. */
export function watchLetter(
  frame: HTMLIFrameElement,
  page: Document,
  setHeight: (height: number) => void,
): () => void {
  const { body, documentElement: root } = page;
  let answers = 0;
  let changedAt = 0;
  const fit = () => {
    const height = frame.clientHeight;
    const scrollbar = height - root.clientHeight;
    const needed = Math.max(SMALLEST_LETTER, Math.ceil(body.scrollHeight) + scrollbar);
    root.style.setProperty("overflow-y", needed > TALLEST ? "auto" : "hidden", "important");
    const next = Math.min(needed, TALLEST);
    if (Math.abs(next - height) <= 1) return;
    if (performance.now() - changedAt > ANSWERS_WITHIN_MS) answers = 0;
    else if (next < height) answers += 1;
    if (next < height && answers > MAX_ANSWERS) return;
    changedAt = performance.now();
    setHeight(next);
  };
  const sizes = new ResizeObserver(fit);
  sizes.observe(body);

  // Whoever has clicked into a letter and goes on typing writes an answer.
  const leadOut = (event: KeyboardEvent) => {
    const isFree = frame.dispatchEvent(new KeyboardEvent(event.type, event));
    // The key has given the focus to the field, but the browser would still write it into the frame.
    const isLost = isFree && document.activeElement !== frame && writesText(event);
    if (isLost) insertText(event.key);
    if (!isFree || isLost) event.preventDefault();
  };
  const pasteOut = ({ clipboardData }: ClipboardEvent) => {
    const field = document.activeElement;
    if (field instanceof HTMLTextAreaElement && clipboardData) paste(field, clipboardData);
  };
  // The page around hears nothing of what is done in a frame: neither that somebody is there, nor that he moves the view
  // and must not be led elsewhere.
  const tellTouch = ({ screenX, screenY }: PointerEvent) =>
    frame.dispatchEvent(new PointerEvent("pointermove", { screenX, screenY }));
  const tellMove = () => frame.dispatchEvent(new WheelEvent("wheel", { bubbles: true }));
  // Firefox moves nothing around the frame for them.
  const showPlace = ({ target }: MouseEvent) => {
    const name = (target as Element).closest('a[href^="#"]')?.getAttribute("href")?.slice(1);
    const place = name && (page.getElementById(name) ?? page.getElementsByName(name)[0]);
    if (!place) return;
    tellMove();
    place.scrollIntoView();
  };

  const watching = new AbortController();
  const { signal } = watching;
  page.addEventListener("keydown", leadOut, { signal });
  page.addEventListener("paste", pasteOut, { signal });
  page.addEventListener("click", showPlace, { signal });
  for (const type of ["pointerdown", "pointermove"] as const)
    page.addEventListener(type, tellTouch, { signal });
  for (const type of ["wheel", "touchmove"] as const)
    page.addEventListener(type, tellMove, { signal, passive: true });
  return () => {
    sizes.disconnect();
    watching.abort();
  };
}
