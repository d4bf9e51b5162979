/*
 * Draws one sticker as a square, as a video, an image or an emoji, whichever is the best that
 * works. Playback mode, pointer, motion preference and browser decide whether a video may run;
 * otherwise an image is chosen. A source that fails is remembered, and the next render moves on to
 * what is left. The emoji stays underneath until the current source has loaded.
 */
import { useState } from "react";
import { type StickerRecord, stickerPrimaryEmoji } from "@/entities/messages/sticker";
import { EmojiText } from "@/features/emoji/EmojiText";
import { usePrefersReducedMotion } from "@/shared/lib/platform/mediaQueries";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { canPlayWebmStickers } from "./canPlayWebmStickers";

interface StickerViewProps {
  sticker: StickerRecord;
  /** Gives the square its size. */
  className?: string;
  /** When a moving sticker moves: while it is on screen, under the pointer, or never. */
  playback?: "auto" | "hover" | "static";
  /** Instead of its emoji; empty where the text beside it says enough. */
  alt?: string;
}

/**
 * For a sticker without an emoji. It is drawn but never read out, as the label is built from the
 * sticker's own emoji.
 */
const NO_EMOJI = "🙂";
const MEDIA_CLASS = "absolute inset-0 size-full object-contain";

/** Whatever can't be loaded or played, the next best stands in: the preview, and then the emoji. */
export function StickerView({ sticker, className, playback = "auto", alt }: StickerViewProps) {
  const { url, previewUrl, format } = sticker;
  const emoji = stickerPrimaryEmoji(sticker);
  // An empty alt is kept, since ?? replaces only null and undefined. The empty label then hides
  // the sticker from screen readers.
  const label = alt ?? emoji;
  const prefersStill = usePrefersReducedMotion();
  const [isHovered, setIsHovered] = useState(false);
  // Addresses and not a flag, so a failure counts against one source and leaves the others to be
  // tried.
  const [failed, setFailed] = useState<readonly string[]>([]);
  // The address that has loaded. When the source changes, the two differ at once and the emoji
  // returns without any reset.
  const [loaded, setLoaded] = useState<string | null>(null);

  const isMoving = playback === "auto" || (playback === "hover" && isHovered);
  const isVideo =
    format === "WEBM" && isMoving && !prefersStill && canPlayWebmStickers() && !failed.includes(url);
  // An image element can show a WEBP sticker itself; for any other format only the preview will
  // do.
  const images = format === "WEBP" ? [url, previewUrl] : [previewUrl];
  // If a WEBP's url fails it joins the failed list and previewUrl is found next; if that fails
  // too, source is undefined and the emoji stands alone at full strength.
  const source = isVideo ? url : images.find((image) => image && !failed.includes(image));
  const events = {
    onError: () => source && setFailed((known) => [...known, source]),
    onLoad: () => setLoaded(source ?? null),
  };

  return (
    <span
      {...(label ? { role: "img", "aria-label": label } : { "aria-hidden": true })}
      data-sticker-format={format}
      className={mergeClassNames("@container relative block aspect-square select-none", className)}
      onPointerEnter={() => setIsHovered(true)}
      onPointerLeave={() => setIsHovered(false)}
    >
      {(!source || loaded !== source) && (
        <span
          className={mergeClassNames(
            "absolute inset-0 flex items-center justify-center text-[45cqw] leading-none",
            source && "opacity-30",
          )}
        >
          <EmojiText text={emoji || NO_EMOJI} />
        </span>
      )}
      {isVideo ? (
        <video
          key={url}
          ref={playback === "auto" ? playWhileVisible : play}
          src={url}
          poster={previewUrl ?? undefined}
          muted
          loop
          playsInline
          preload="metadata"
          className={MEDIA_CLASS}
          onError={events.onError}
          onLoadedData={events.onLoad}
        />
      ) : (
        source && (
          <img
            key={source}
            src={source}
            alt=""
            loading="lazy"
            decoding="async"
            draggable={false}
            className={MEDIA_CLASS}
            {...events}
          />
        )
      )}
    </span>
  );
}

/**
 * React passes null when the element goes away. play() rejects when the browser forbids it or a
 * pause cuts in, and the poster or current frame is then enough.
 */
function play(video: HTMLVideoElement | null): void {
  video?.play().catch(() => {});
}

/**
 * React runs the returned function when the element is removed, in place of a call with null.
 * Being declared outside the component, this ref stays the same between renders, so the observer
 * isn't rebuilt each time.
 */
function playWhileVisible(video: HTMLVideoElement) {
  const observer = new IntersectionObserver(
    (entries) => {
      // Several changes may arrive in one batch, and the last is the newest. At 0.6 in view the
      // video plays, at 0.3 it pauses.
      if ((entries.at(-1)?.intersectionRatio ?? 0) >= 0.5) play(video);
      else video.pause();
    },
    { threshold: 0.5 },
  );
  observer.observe(video);
  return () => observer.disconnect();
}
