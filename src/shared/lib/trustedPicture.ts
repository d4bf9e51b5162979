import { PRODUCT_DOMAIN, STORAGE_HOSTS } from "../config/deployment";
import { parseUrl } from "./safeUrl";

const PICTURE_HOSTS = [PRODUCT_DOMAIN, ...STORAGE_HOSTS];

/** The address of a picture that may load unasked. Other hosts would learn who reads the message. */
export function trustedPicture(address = ""): string | null {
  const { protocol, hostname = "" } = parseUrl(address) ?? {};
  const isTrusted = PICTURE_HOSTS.some((host) => hostname === host || hostname.endsWith(`.${host}`));
  return protocol === "https:" && isTrusted ? address : null;
}
