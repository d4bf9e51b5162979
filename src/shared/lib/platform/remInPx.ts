/** For heights that a list must know beforehand. They follow the size of text that is set in the browser. */
export const remInPx = (): number =>
  Number.parseFloat(getComputedStyle(document.documentElement).fontSize) || 16;
