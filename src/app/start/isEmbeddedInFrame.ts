/** No page of the client runs in a frame: whoever leads one here would act as the user. */
export function isEmbeddedInFrame(): boolean {
  try {
    return window.self !== window.top;
  } catch {
    return true;
  }
}
