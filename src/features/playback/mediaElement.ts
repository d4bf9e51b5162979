import type { MediaController } from "./mediaPlayerStore";

export function controllerOf(element: HTMLMediaElement): MediaController {
  return {
    play() {
      // The browser may refuse; the element then says itself that nothing plays.
      element.play().catch(() => {});
    },
    pause: () => element.pause(),
    seek(seconds) {
      element.currentTime = seconds;
    },
    setRate(rate) {
      element.playbackRate = rate;
    },
  };
}
