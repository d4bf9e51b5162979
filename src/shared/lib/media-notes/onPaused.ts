import type { SyntheticEvent } from "react";

/** For `onPause`. Chromium also pauses what it can't load, which plays on as soon as it has another address. */
export const onPaused =
  (tell: () => void) =>
  ({ currentTarget: { error } }: SyntheticEvent<HTMLMediaElement>): void => {
    if (!error) tell();
  };
