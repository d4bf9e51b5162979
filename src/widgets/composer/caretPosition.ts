/** In pixels, inside the field as it is scrolled. */
interface CaretPosition {
  left: number;
  top: number;
  height: number;
  /** Worked out from the number of letters, where the field is not laid out. */
  approximate: boolean;
}

/** All that decides where a text field breaks its lines. */
const COPIED_PROPERTIES = [
  "boxSizing",
  "width",
  "height",
  "overflowX",
  "overflowY",
  "borderTopWidth",
  "borderRightWidth",
  "borderBottomWidth",
  "borderLeftWidth",
  "paddingTop",
  "paddingRight",
  "paddingBottom",
  "paddingLeft",
  "fontFamily",
  "fontSize",
  "fontStyle",
  "fontVariant",
  "fontWeight",
  "letterSpacing",
  "lineHeight",
  "textTransform",
  "textIndent",
  "textAlign",
  "direction",
  "unicodeBidi",
  "whiteSpace",
  "wordBreak",
  "wordSpacing",
] as const;

const parsePx = (value: string, fallback: number) => {
  const pixels = Number.parseFloat(value);
  return Number.isFinite(pixels) ? pixels : fallback;
};

function readLetterSize(style: CSSStyleDeclaration) {
  const fontSize = parsePx(style.fontSize, 14);
  return { fontSize, lineHeight: parsePx(style.lineHeight, fontSize * 1.4) };
}

/** A browser doesn't say where a caret is, so the text up to it is laid out once more, out of sight. */
export function measureCaretPosition(field: HTMLTextAreaElement, offset: number): CaretPosition {
  const box = field.getBoundingClientRect();
  if (!box.width || !box.height) return estimateCaretPosition(field, offset);

  const style = getComputedStyle(field);
  const mirror = document.createElement("div");
  for (const property of COPIED_PROPERTIES) mirror.style[property] = style[property];
  Object.assign(mirror.style, {
    position: "absolute",
    top: "0",
    left: "0",
    visibility: "hidden",
    pointerEvents: "none",
    whiteSpace: "pre-wrap",
    overflowWrap: "break-word",
  });
  const marker = document.createElement("span");
  marker.textContent = field.value.charAt(offset) || ".";
  mirror.append(field.value.slice(0, offset), marker);
  document.body.append(mirror);
  const mirrorBox = mirror.getBoundingClientRect();
  const markerBox = marker.getBoundingClientRect();
  mirror.remove();

  if (!markerBox.width && !markerBox.height) return estimateCaretPosition(field, offset);
  return {
    left: markerBox.left - mirrorBox.left - field.scrollLeft,
    top: markerBox.top - mirrorBox.top - field.scrollTop,
    height: markerBox.height || readLetterSize(style).lineHeight,
    approximate: false,
  };
}

function estimateCaretPosition(field: HTMLTextAreaElement, offset: number): CaretPosition {
  const style = getComputedStyle(field);
  const { fontSize, lineHeight } = readLetterSize(style);
  const paddingLeft = parsePx(style.paddingLeft, 12);
  const paddingTop = parsePx(style.paddingTop, 10);
  const width = field.clientWidth - paddingLeft - parsePx(style.paddingRight, 12);
  const letterWidth = fontSize * 0.56;
  const perLine = Math.max(1, Math.floor(Math.max(1, width) / letterWidth));

  const paragraphs = field.value.slice(0, offset).split("\n");
  const lines = paragraphs.reduce((sum, { length }) => sum + Math.max(1, Math.ceil(length / perLine)), 0);
  const last = paragraphs.at(-1)?.length ?? 0;
  const column = last > 0 && last % perLine === 0 ? perLine : last % perLine;
  return {
    left: paddingLeft + column * letterWidth - field.scrollLeft,
    top: paddingTop + (lines - 1) * lineHeight - field.scrollTop,
    height: lineHeight,
    approximate: true,
  };
}
