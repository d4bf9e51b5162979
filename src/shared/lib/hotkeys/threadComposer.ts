/** Where one writes in the open conversation. */
export const findThreadComposer = (): HTMLElement | null =>
  document.querySelector<HTMLElement>("[data-thread-composer]");
