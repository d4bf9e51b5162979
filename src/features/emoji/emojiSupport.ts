const PROBE_SIZE = 24;
const PROBE_FONT = '18px "Apple Color Emoji", "Segoe UI Emoji", "Noto Color Emoji", sans-serif';
/** Signs like © are emoji only when they ask for it. */
const COLOURFUL = /\p{Emoji_Presentation}|\ufe0f/u;
const FLAG = /^[\u{1f1e6}-\u{1f1ff}]{2}$/u;

interface EmojiProbe {
  context: CanvasRenderingContext2D;
  /** Of an emoji that every system has. */
  referenceWidth: number;
  /** Text fonts have some emoji too, as mere outlines. */
  hasColours: boolean;
  /** What stands for a missing sign. */
  tofuPixels: Uint8ClampedArray;
}

const answers = new Map<string, boolean>();
let probe: EmojiProbe | null | undefined;

/** Whether the system can draw it; where nothing can be drawn to find out, it is taken to. */
export function isEmojiSupported(emoji: string): boolean {
  let isSupported = answers.get(emoji);
  if (isSupported === undefined) {
    isSupported = FLAG.test(emoji) || canDraw(emoji);
    answers.set(emoji, isSupported);
    if (!isSupported) loadEmojiFont();
  }
  return isSupported;
}

/** Without it the emoji stays what the system makes of it; the next one that is missing asks again. */
function loadEmojiFont(): void {
  import("./emojiFont").then(({ registerEmojiFont }) => registerEmojiFont()).catch(() => {});
}

export const hasSystemEmoji = (): boolean => isEmojiSupported("👍");

/** Fields and previews are plain text: where the system has no emoji, ours must stand before the outlines of its text fonts. */
export function provideMissingEmoji(): void {
  if (!hasSystemEmoji()) document.documentElement.style.setProperty("--emoji-font", '"Emoji Pictures"');
}

function canDraw(emoji: string): boolean {
  probe ??= createEmojiProbe();
  if (!probe) return true;
  const { context, referenceWidth, hasColours, tofuPixels } = probe;
  if (!hasColours && COLOURFUL.test(emoji)) return false;
  // A sequence that the font doesn't know falls apart into its signs, side by side.
  if (referenceWidth > 0 && context.measureText(emoji).width > 1.5 * referenceWidth) return false;
  const pixels = drawPixels(context, emoji);
  return pixels.some((value, index) => value !== tofuPixels[index]);
}

function createEmojiProbe(): EmojiProbe | null {
  if (typeof document === "undefined" || navigator.userAgent.includes("jsdom")) return null;
  const canvas = document.createElement("canvas");
  canvas.width = PROBE_SIZE;
  canvas.height = PROBE_SIZE;
  const context = canvas.getContext("2d", { willReadFrequently: true });
  if (!context) return null;
  context.font = PROBE_FONT;
  context.textBaseline = "top";
  context.fillStyle = "#000";
  const face = drawPixels(context, "😀");
  return {
    context,
    referenceWidth: context.measureText("😀").width,
    hasColours: face.some((red, index) => index % 4 === 0 && red !== face[index + 2]),
    tofuPixels: drawPixels(context, "\uffff"),
  };
}

function drawPixels(context: CanvasRenderingContext2D, text: string): Uint8ClampedArray {
  context.clearRect(0, 0, PROBE_SIZE, PROBE_SIZE);
  context.fillText(text, 0, 0);
  return context.getImageData(0, 0, PROBE_SIZE, PROBE_SIZE).data;
}
