import { ZoomIn, ZoomOut } from "lucide-react";
import { type PointerEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import {
  CROP_FRAME_SIZE,
  CROP_MAX_ZOOM,
  CROP_MIN_ZOOM,
  CROP_WHEEL_ZOOM_FACTOR,
  type CropState,
  clampCropOffsets,
  cropDrawRect,
  supportsObjectUrls,
} from "@/shared/lib/images/crop";
import { appToast } from "@/shared/lib/toast";
import { Button } from "../Button";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogTitle } from "../Dialog";

const JPEG_QUALITY = 0.9;
/** The side of the finished photo, in pixels. */
const OUTPUT_SIZE = 512;

interface AvatarCropDialogProps {
  file: File;
  onCancel: () => void;
  onDone: (photo: File) => void;
}

/** Cuts a square out of a picture. Key it by the file. */
export function AvatarCropDialog({ file, onCancel, onDone }: AvatarCropDialogProps) {
  const { t } = useI18n();
  const picture = usePicture(file, () => {
    appToast.error(t("Файл не читается — выберите другое изображение."));
    onCancel();
  });
  const [zoom, setZoom] = useState(CROP_MIN_ZOOM);
  const [offset, setOffset] = useState({ ox: 0, oy: 0 });
  const drag = useRef<{ x: number; y: number } | null>(null);
  const [frame, setFrame] = useState<HTMLCanvasElement | null>(null);
  const crop: CropState = {
    imgW: picture?.naturalWidth ?? 1,
    imgH: picture?.naturalHeight ?? 1,
    frame: CROP_FRAME_SIZE,
    zoom,
    ...offset,
  };
  useEffect(() => {
    if (frame && picture) draw(frame, picture, crop);
  });
  useEffect(() => {
    const turn = (event: WheelEvent) => {
      event.preventDefault();
      setZoom((now) =>
        Math.min(Math.max(now - event.deltaY * CROP_WHEEL_ZOOM_FACTOR, CROP_MIN_ZOOM), CROP_MAX_ZOOM),
      );
    };
    // React's own wheel listeners can't keep the page from scrolling.
    frame?.addEventListener("wheel", turn, { passive: false });
    return () => frame?.removeEventListener("wheel", turn);
  }, [frame]);

  const startDrag = (event: PointerEvent<HTMLCanvasElement>) => {
    // Two fingers would pull the picture to and fro.
    if (!event.isPrimary) return endDrag();
    const { ox, oy } = clampCropOffsets(crop);
    drag.current = { x: event.clientX - ox, y: event.clientY - oy };
    event.currentTarget.setPointerCapture(event.pointerId);
  };
  const endDrag = () => {
    drag.current = null;
  };
  const finish = () => {
    if (!picture) return;
    const canvas = document.createElement("canvas");
    canvas.width = canvas.height = OUTPUT_SIZE;
    draw(canvas, picture, crop);
    canvas.toBlob(
      (blob) => blob && onDone(new File([blob], "avatar.jpg", { type: "image/jpeg" })),
      "image/jpeg",
      JPEG_QUALITY,
    );
  };

  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && onCancel()}>
      <DialogContent showCloseButton={false} className="sm:max-w-[360px]">
        <div className="flex flex-col gap-1">
          <DialogTitle>{t("Обрезать фото")}</DialogTitle>
          <DialogDescription className="text-xs">
            {t("Потяните, чтобы сдвинуть. Колесо мыши меняет масштаб.")}
          </DialogDescription>
        </div>
        <div className="relative mx-auto size-[280px] max-w-full overflow-hidden rounded-lg bg-black">
          <canvas
            ref={setFrame}
            width={CROP_FRAME_SIZE}
            height={CROP_FRAME_SIZE}
            className="cursor-grab touch-none active:cursor-grabbing"
            onPointerDown={startDrag}
            onPointerMove={({ clientX, clientY }) => {
              if (!drag.current) return;
              const moved = { ...crop, ox: clientX - drag.current.x, oy: clientY - drag.current.y };
              setOffset(clampCropOffsets(moved));
            }}
            onPointerUp={endDrag}
            onPointerCancel={endDrag}
          />
          <div
            aria-hidden
            className="pointer-events-none absolute inset-0 m-auto size-[276px] rounded-full shadow-[0_0_0_200px_rgb(0_0_0/0.62)]"
          />
        </div>
        <div className="flex items-center gap-2 text-muted-foreground">
          <ZoomOut aria-hidden className="size-4" />
          <input
            type="range"
            aria-label={t("Масштаб")}
            min={CROP_MIN_ZOOM}
            max={CROP_MAX_ZOOM}
            step={0.01}
            value={zoom}
            onChange={({ target }) => setZoom(target.valueAsNumber)}
            className="min-w-0 flex-1 rounded-full accent-primary outline-none focus-visible:focus-ring max-md:h-touch"
          />
          <ZoomIn aria-hidden className="size-4" />
        </div>
        <DialogFooter>
          <Button variant="ghost" onClick={onCancel} className="max-md:h-touch">
            {t("Отмена")}
          </Button>
          <Button disabled={!picture} onClick={finish} className="max-md:h-touch">
            {t("Готово")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/** What a file is called doesn't tell whether it is a picture. */
function usePicture(file: File, onUnreadable: () => void): HTMLImageElement | null {
  const [picture, setPicture] = useState<HTMLImageElement | null>(null);
  const refuse = useEffectEvent(onUnreadable);
  useEffect(() => {
    if (!supportsObjectUrls()) return;
    const url = URL.createObjectURL(file);
    const image = new Image();
    image.onload = () => setPicture(image);
    image.onerror = refuse;
    image.src = url;
    return () => {
      image.onload = image.onerror = null;
      URL.revokeObjectURL(url);
    };
  }, [file]);
  return picture;
}

function draw(canvas: HTMLCanvasElement, picture: HTMLImageElement, crop: CropState) {
  const context = canvas.getContext("2d");
  if (!context) return;
  const { x, y, w, h } = cropDrawRect(crop, canvas.width);
  // JPEG knows no transparency and would turn it black.
  context.fillStyle = "#ffffff";
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(picture, x, y, w, h);
}
