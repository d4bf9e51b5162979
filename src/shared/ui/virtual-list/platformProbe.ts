export interface PlatformProbe {
  isIOSWebKit(): boolean;
}

interface ProbedWindow {
  navigator: { userAgent: string; maxTouchPoints?: number };
}

const NO_WINDOW: ProbedWindow = { navigator: { userAgent: "", maxTouchPoints: 0 } };

export function probePlatform(
  page: ProbedWindow = typeof window === "undefined" ? NO_WINDOW : window,
): PlatformProbe {
  const { userAgent, maxTouchPoints = 0 } = page.navigator;
  const isWebKit = userAgent.includes("AppleWebKit") && !/Chrome|Chromium|Edg/.test(userAgent);
  // An iPad calls itself a Macintosh, but no Macintosh has a touch screen.
  const isIOS = /iPhone|iPad|iPod/.test(userAgent) || (userAgent.includes("Macintosh") && maxTouchPoints > 1);
  const answer = isWebKit && isIOS;
  return { isIOSWebKit: () => answer };
}
