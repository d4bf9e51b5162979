import { formatSmallBadgeCount } from "@/shared/lib/format/badge";

const SIZE = 32;
const CIRCLE = { x: 22, y: 10, radius: 9 };

let ownAddress: string | null = null;
let ownIcon: Promise<HTMLImageElement> | null = null;
let latestText = "";

/** Puts the count on the page's icon; none gives the icon back as it was. */
export async function updateFaviconBadge(count: number): Promise<void> {
  const link = findIconLink();
  if (!link || isSafari()) return;
  ownAddress ??= link.href;
  const text = formatSmallBadgeCount(count);
  latestText = text;
  if (!text) {
    link.href = ownAddress;
    return;
  }
  try {
    ownIcon ??= loadImage(ownAddress);
    const badged = drawFaviconBadge(text, await ownIcon);
    // Another count may have come while the icon was loading.
    if (latestText === text) link.href = badged;
  } catch {
    ownIcon = null;
  }
}

const findIconLink = () =>
  document.querySelector<HTMLLinkElement>('link[rel~="icon"][type="image/png"]') ??
  document.querySelector<HTMLLinkElement>('link[rel~="icon"]:not([type])');

/** Safari reads a page's icon only once. */
function isSafari(): boolean {
  const agent = navigator.userAgent;
  return /safari/i.test(agent) && !/chrome|chromium|crios|fxios|edg/i.test(agent);
}

async function loadImage(address: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.crossOrigin = "anonymous";
  image.src = address;
  await image.decode();
  return image;
}

function drawFaviconBadge(text: string, icon: HTMLImageElement): string {
  const canvas = document.createElement("canvas");
  canvas.width = SIZE;
  canvas.height = SIZE;
  const context = canvas.getContext("2d");
  if (!context) throw new Error("canvas-context-unavailable");
  context.drawImage(icon, 0, 0, SIZE, SIZE);
  context.fillStyle = "#ef4444";
  context.beginPath();
  context.arc(CIRCLE.x, CIRCLE.y, CIRCLE.radius, 0, 2 * Math.PI);
  context.fill();
  context.fillStyle = "#ffffff";
  context.font = "600 11px system-ui, sans-serif";
  context.textAlign = "center";
  context.textBaseline = "middle";
  context.fillText(text, CIRCLE.x, CIRCLE.y);
  return canvas.toDataURL("image/png");
}
