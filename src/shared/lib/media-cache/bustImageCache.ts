/** For a picture that was replaced under its old address. */
export function bustImageCache(url: string): string {
  return `${url}${url.includes("?") ? "&" : "?"}v=${Date.now()}`;
}
