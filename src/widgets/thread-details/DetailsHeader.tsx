/*
 * Shows a photo in three sizes: a small round one with the caller's children below, a large one as
 * wide as the details with the name laid over it, and a viewer opened from the large one. Two
 * local flags hold the size and the viewer, and both count only while there is a photo source.
 * Without a source the caller's own picture takes the place, and neither button nor viewer is
 * drawn.
 */
import { Camera, LoaderCircle, Maximize2 } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { PHOTO_BUTTON_CLASS, PhotoViewer } from "./PhotoViewer";

interface DetailsHeaderProps {
  /** Says what the details are about. */
  label: string;
  name: string;
  /** What stands under the name, also over the large photo. */
  about: ReactNode;
  /** Grows to the width of the details, and to the whole screen. */
  photo?: { src: string | null; expandLabel: string; collapseLabel: string };
  /** Where there is no such photo. */
  picture: ReactNode;
  /** At the edge of the small photo. */
  mark?: ReactNode;
  /**
   * Covers the photo with a spinner and disables the replace button over the large photo.
   */
  isSaving?: boolean;
  /** Of those who may. */
  onReplace?: () => void;
  /** Under the small photo: the name, and what one can do about both. */
  children: ReactNode;
}

/** The photo and the name above the details of a chat, a person or a bridge. */
export function DetailsHeader({
  label,
  name,
  about,
  photo,
  picture,
  mark,
  isSaving = false,
  onReplace,
  children,
}: DetailsHeaderProps) {
  const { t } = useI18n();
  // Only the wish; whether the photo is large also depends on there being one.
  const [wantsLarge, setWantsLarge] = useState(false);
  // If the photo is removed while large, this turns false at once, so the small layout returns
  // with its children, and the name isn't lost together with the overlay that showed it.
  const isLarge = wantsLarge && Boolean(photo?.src);
  const [isViewerOpen, setViewerOpen] = useState(false);
  // Children and mark are unmounted while the photo is large, so state kept inside them, such as a
  // half-typed name, doesn't outlive the switch. The click handler negates the effective size
  // rather than the wish, so it always does what the button's label says.
  return (
    <section aria-label={label}>
      <div className="flex flex-col items-center pt-2.5">
        <div
          className={mergeClassNames(
            "relative aspect-square transition-[width,border-radius,margin] duration-420 ease-[cubic-bezier(.2,.8,.2,1)] motion-reduce:transition-none",
            isLarge ? "w-full rounded-2xl md:mt-8" : "w-28 rounded-[56px]",
          )}
        >
          {photo?.src ? (
            <button
              type="button"
              aria-label={isLarge ? photo.collapseLabel : photo.expandLabel}
              aria-expanded={isLarge}
              onClick={() => setWantsLarge(!isLarge)}
              className="block size-full overflow-hidden rounded-[inherit] outline-none focus-visible:focus-ring"
            >
              <img src={photo.src} alt="" draggable={false} className="size-full object-cover" />
            </button>
          ) : (
            picture
          )}
          {isLarge && (
            <>
              <div className="pointer-events-none absolute inset-x-0 bottom-0 flex flex-col rounded-b-[inherit] bg-linear-to-t from-black/75 to-transparent px-4 pt-10 pb-3 text-white text-xs">
                <bdi className="truncate font-semibold text-lg leading-6">{name}</bdi>
                {about}
              </div>
              <div className="absolute top-2 right-2 flex gap-1.5">
                {onReplace && (
                  <button
                    type="button"
                    disabled={isSaving}
                    onClick={onReplace}
                    className={PHOTO_BUTTON_CLASS}
                  >
                    <Camera aria-hidden />
                    {t("Сменить")}
                  </button>
                )}
                <button
                  type="button"
                  title={t("На весь экран")}
                  aria-label={t("На весь экран")}
                  onClick={() => setViewerOpen(true)}
                  className={PHOTO_BUTTON_CLASS}
                >
                  <Maximize2 aria-hidden />
                </button>
              </div>
            </>
          )}
          {isSaving && (
            <span
              role="status"
              aria-label={t("Загрузка")}
              className="pointer-events-none absolute inset-0 flex items-center justify-center rounded-[inherit] bg-black/45 text-white"
            >
              <LoaderCircle aria-hidden className="size-6 animate-spin" />
            </span>
          )}
          {!isLarge && mark}
        </div>
        {!isLarge && children}
      </div>
      {photo?.src && (
        <PhotoViewer
          open={isViewerOpen}
          onOpenChange={setViewerOpen}
          src={photo.src}
          title={name}
          onReplace={
            onReplace &&
            (() => {
              // The viewer closes before the replacing starts, so that whatever the caller opens
              // next doesn't stand under it. Without onReplace the viewer gets undefined instead
              // of this wrapper, and so can tell that replacing isn't offered.
              setViewerOpen(false);
              onReplace();
            })
          }
        />
      )}
    </section>
  );
}
