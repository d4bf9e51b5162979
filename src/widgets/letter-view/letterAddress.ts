/** Browsers skip spaces and control characters, wherever in an address they stand. */
const withoutBlanks = (address: string) => address.replace(/[^!-\uffff]/g, "");

const schemeOf = (address: string) =>
  /^[a-z][a-z\d+.-]*:/i.exec(withoutBlanks(address))?.[0].toLowerCase() ?? null;

const isWithoutScheme = (address: string) => withoutBlanks(address).startsWith("//");

export const isRemote = (address: string): boolean =>
  isWithoutScheme(address) || /^https?:$/.test(schemeOf(address) ?? "");

/** The address of a picture on another host; null for one that would come unencrypted. */
export function remotePictureAddress(address: string): string | null {
  if (isWithoutScheme(address)) return `https:${address.trim()}`;
  return schemeOf(address) === "https:" ? address.trim() : null;
}

export const isInlinePicture = (address: string): boolean =>
  /^\s*data:image\/(?:png|jpe?g|gif|webp|bmp|x-icon|avif);/i.test(address);

/** "inside" the letter, "outside" into a tab of its own, or null: such a link leads nowhere. */
export function linkTarget(address: string): "inside" | "outside" | null {
  if (address.trim().startsWith("#")) return "inside";
  return /^(?:https?|mailto|tel):$/.test(schemeOf(address) ?? "") ? "outside" : null;
}
