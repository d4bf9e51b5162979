import { Maximize2 } from "lucide-react";
import type { ReactNode } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface ExpandablePhotoProps {
  src: string;
  isExpanded: boolean;
  onToggle: () => void;
  expandLabel: string;
  collapseLabel: string;
  /** Over the lower edge of the large photo, as what comes next. */
  name: string;
  about: ReactNode;
  /** In its upper corner, before the way to the whole screen. */
  actions?: ReactNode;
  onOpenViewer: () => void;
  /** Over the photo in either size. */
  children?: ReactNode;
}

export const PHOTO_BUTTON_CLASS =
  "flex h-8 items-center gap-1.5 rounded-full bg-black/55 px-2.5 font-medium text-white text-xs outline-none backdrop-blur-sm transition-colors duration-hover hover:bg-black/75 focus-visible:focus-ring max-md:h-touch max-md:min-w-touch max-md:justify-center [&_svg]:size-4";

/** A round photo that grows to the width of the details. */
export function ExpandablePhoto({
  src,
  isExpanded,
  onToggle,
  expandLabel,
  collapseLabel,
  name,
  about,
  actions,
  onOpenViewer,
  children,
}: ExpandablePhotoProps) {
  const { t } = useI18n();
  return (
    <PhotoFrame isExpanded={isExpanded}>
      <button
        type="button"
        aria-label={isExpanded ? collapseLabel : expandLabel}
        aria-expanded={isExpanded}
        onClick={onToggle}
        className="block size-full overflow-hidden rounded-[inherit] outline-none focus-visible:focus-ring"
      >
        <img src={src} alt="" draggable={false} className="size-full object-cover" />
      </button>
      {isExpanded && (
        <>
          <div className="pointer-events-none absolute inset-x-0 bottom-0 flex flex-col rounded-b-[inherit] bg-linear-to-t from-black/75 to-transparent px-4 pt-10 pb-3 text-white text-xs">
            <bdi className="truncate font-semibold text-lg leading-6">{name}</bdi>
            {about}
          </div>
          <div className="absolute top-2 right-2 flex gap-1.5">
            {actions}
            <button
              type="button"
              title={t("На весь экран")}
              aria-label={t("На весь экран")}
              onClick={onOpenViewer}
              className={PHOTO_BUTTON_CLASS}
            >
              <Maximize2 aria-hidden />
            </button>
          </div>
        </>
      )}
      {children}
    </PhotoFrame>
  );
}

export function PhotoFrame({ isExpanded = false, children }: { isExpanded?: boolean; children: ReactNode }) {
  return (
    <div
      className={mergeClassNames(
        "relative aspect-square transition-[width,border-radius,margin] duration-420 ease-[cubic-bezier(.2,.8,.2,1)] motion-reduce:transition-none",
        isExpanded ? "w-full rounded-2xl md:mt-8" : "w-28 rounded-[56px]",
      )}
    >
      {children}
    </div>
  );
}
