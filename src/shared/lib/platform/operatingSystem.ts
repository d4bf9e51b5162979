export type OperatingSystem = "mac" | "windows" | "linux" | "other";
export type HotkeyPlatform = "mac" | "other";

export function platformFromString(text: string): OperatingSystem {
  if (/mac|iphone|ipad/i.test(text)) return "mac";
  if (/win/i.test(text)) return "windows";
  return /linux|x11/i.test(text) ? "linux" : "other";
}

function detectPlatform(): OperatingSystem {
  if (typeof navigator === "undefined") return "other";
  const { userAgentData, platform } = navigator as Navigator & { userAgentData?: { platform?: string } };
  return platformFromString(userAgentData?.platform || platform || "");
}

/** Asked for with each key, and the browser is slow to tell. */
const hotkeyPlatform: HotkeyPlatform = detectPlatform() === "mac" ? "mac" : "other";

export const getHotkeyPlatform = () => hotkeyPlatform;
