import type { SyntheticEvent } from "react";

/** For `onTimeUpdate`. An element that changes its address says that it is at the beginning, which nobody should hear. */
export const onPlayedTime =
  (tell: (seconds: number) => void) =>
  ({ currentTarget: { readyState, currentTime } }: SyntheticEvent<HTMLMediaElement>): void => {
    if (readyState > 0) tell(currentTime);
  };
