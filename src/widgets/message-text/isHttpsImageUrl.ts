import { isHttpUrl } from "@/shared/lib/safeUrl";

export function isHttpsImageUrl(text: string): boolean {
  return isHttpUrl(text) && /^https:[^?#]+\.(?:gif|png|jpe?g|webp|avif|bmp)(?:[?#]|$)/i.test(text);
}
