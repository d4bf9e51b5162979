/*
 * Shows the background that a setting describes: a painted preset, a photo or a video, the last
 * two under a veil that dims them. For the theme only the plain background colour is left. A file
 * is first turned into a URL by a hook, and nothing of it appears before that URL is there.
 */
import { memo } from "react";
import { usePrefersReducedMotion } from "@/shared/lib/platform/mediaQueries";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { ChatBackgroundPresetView } from "./ChatBackgroundPresetView";
import {
  backgroundFileId,
  type ChatBackgroundSetting,
  dimmingVeilOpacity,
  hasBackgroundFile,
} from "./setting";
import { useBackgroundFileUrl } from "./useBackgroundFileUrl";

interface ChatBackgroundViewProps {
  settings: ChatBackgroundSetting;
  /** Where it is small, a picture of it is enough. */
  playsVideo?: boolean;
  className?: string;
}

const COVER_CLASS = "absolute inset-0 size-full object-cover";

/** Fills its parent with what was chosen for a chat. */
export const ChatBackgroundView = memo(function ChatBackgroundView({
  settings,
  playsVideo = true,
  className,
}: ChatBackgroundViewProps) {
  const { kind, dimming, isAnimated } = settings;
  const isCalm = usePrefersReducedMotion();
  // Both must agree: the user's setting and a system that hasn't asked for less motion.
  const moves = isAnimated && !isCalm;
  // Called for each kind, since a hook can't be skipped; without a file there is no URL.
  const url = useBackgroundFileUrl(backgroundFileId(kind));
  // The two videos have different keys, so a switch between them makes a new element. On a kept
  // one, taking `autoPlay` away would not pause a video that is already running.
  return (
    <div
      aria-hidden
      className={mergeClassNames(
        "pointer-events-none absolute inset-0 overflow-hidden bg-background",
        className,
      )}
    >
      {kind.type === "preset" && <ChatBackgroundPresetView presetId={kind.id} isAnimated={moves} />}
      {url && kind.type === "image" && (
        <img src={url} alt="" draggable={false} decoding="async" className={COVER_CLASS} />
      )}
      {url &&
        kind.type === "video" &&
        (playsVideo && moves ? (
          <video key="moving" src={url} muted loop playsInline autoPlay className={COVER_CLASS} />
        ) : (
          // The very first picture is often black.
          <video
            key="still"
            src={`${url}#t=0.1`}
            muted
            playsInline
            preload="metadata"
            className={COVER_CLASS}
          />
        ))}
      {hasBackgroundFile(settings) && (
        <div className="absolute inset-0 bg-background" style={{ opacity: dimmingVeilOpacity(dimming) }} />
      )}
    </div>
  );
});
