import { useCallback, useLayoutEffect, useRef, useSyncExternalStore } from "react";
import { useCallRecordingPlayerStore } from "@/features/playback/callRecordingPlayerStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";

const SIZE_EVENTS = ["loadedmetadata", "resize", "emptied"];

/** The picture of what plays; nothing while only the sound was recorded. */
export function CallPicture() {
  const { t } = useI18n();
  const place = useRef<HTMLButtonElement>(null);
  const controller = useCallRecordingPlayerStore((player) => player.controller);
  const hasPicture = useHasPicture(controller?.picture);
  useLayoutEffect(() => {
    if (!hasPicture || !controller || !place.current) return;
    place.current.append(controller.picture);
    // The picture must be back in the page before its place here is gone, or it would stop.
    return () => controller.takeHome();
  }, [hasPicture, controller]);
  if (!hasPicture) return null;
  return (
    <button
      ref={place}
      type="button"
      aria-label={t("Воспроизвести или остановить")}
      className="mx-4 mb-1 aspect-video shrink-0 overflow-hidden rounded-lg bg-black outline-none focus-visible:focus-ring [&>video]:size-full [&>video]:object-contain"
      onClick={() => useCallRecordingPlayerStore.getState().toggle()}
    />
  );
}

function useHasPicture(video: HTMLVideoElement | undefined): boolean {
  const subscribe = useCallback(
    (notify: () => void) => {
      for (const name of SIZE_EVENTS) video?.addEventListener(name, notify);
      return () => {
        for (const name of SIZE_EVENTS) video?.removeEventListener(name, notify);
      };
    },
    [video],
  );
  return useSyncExternalStore(subscribe, () => (video?.videoWidth ?? 0) > 0);
}
