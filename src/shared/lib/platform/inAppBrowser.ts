/** Browsers inside other apps, which lack notifications, calls or storage that the client needs. */
export const IN_APP_BROWSER_LABELS = {
  telegram: "Telegram",
  instagram: "Instagram",
  facebook: "Facebook",
  twitter: "X / Twitter",
  linkedin: "LinkedIn",
  wechat: "WeChat",
  line: "LINE",
  tiktok: "TikTok",
  snapchat: "Snapchat",
};

export type InAppBrowser = keyof typeof IN_APP_BROWSER_LABELS;

/** The first match wins: some name the others' engines too. */
const RULES: { kind: InAppBrowser; userAgent: RegExp; address?: RegExp }[] = [
  { kind: "telegram", userAgent: /telegram/i, address: /tgwebappdata=/i },
  { kind: "instagram", userAgent: /instagram|ig_/i, address: /igsh=/i },
  { kind: "wechat", userAgent: /micromessenger/i },
  { kind: "facebook", userAgent: /fban\/|fbav\/|fb_iab|messenger/i },
  { kind: "twitter", userAgent: /twitter/i },
  { kind: "linkedin", userAgent: /linkedinapp/i },
  { kind: "line", userAgent: /line\//i },
  { kind: "tiktok", userAgent: /tiktok|musical_ly/i },
  { kind: "snapchat", userAgent: /snapchat/i },
];

export function detectInAppBrowser(
  userAgent = globalThis.navigator?.userAgent ?? "",
  pageAddress = globalThis.location?.href ?? "",
): InAppBrowser | null {
  const rule = RULES.find((rule) => rule.userAgent.test(userAgent) || rule.address?.test(pageAddress));
  return rule?.kind ?? null;
}
