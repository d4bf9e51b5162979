/** WebKit plays them, but without their transparency. */
export function canPlayWebmStickers(userAgent = navigator.userAgent): boolean {
  return !userAgent.includes("AppleWebKit") || /Chrome|Chromium|Edg|OPR/.test(userAgent);
}
