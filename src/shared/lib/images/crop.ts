/** A square photo crop: the picture covers the frame at zoom 1, can be zoomed and dragged under it. */
export interface CropState {
  imgW: number;
  imgH: number;
  /** The side of the frame on the screen. */
  frame: number;
  zoom: number;
  /** How far the picture is moved from the centre, in pixels of the frame. */
  ox: number;
  oy: number;
}

export const CROP_FRAME_SIZE = 280;
export const CROP_MIN_ZOOM = 1;
export const CROP_MAX_ZOOM = 3;
/** Zoom for each unit that the wheel turns. */
export const CROP_WHEEL_ZOOM_FACTOR = 0.002;

export const supportsObjectUrls = () => typeof URL.createObjectURL === "function";

const coverScale = (imgW: number, imgH: number, frame: number) => Math.max(frame / imgW, frame / imgH);

const clampOffset = (value: number, limit: number) =>
  limit <= 0 ? 0 : Math.min(Math.max(value, -limit), limit);

/** The offsets at which the picture still covers the frame. */
export function clampCropOffsets({ imgW, imgH, frame, zoom, ox, oy }: CropState) {
  const scale = coverScale(imgW, imgH, frame) * zoom;
  return {
    ox: clampOffset(ox, (imgW * scale - frame) / 2),
    oy: clampOffset(oy, (imgH * scale - frame) / 2),
  };
}

/** Where to draw the picture on a square canvas of any size, so that it shows what the frame shows. */
export function cropDrawRect(state: CropState, size: number) {
  const { ox, oy } = clampCropOffsets(state);
  const zoomToCanvas = size / state.frame;
  const scale = coverScale(state.imgW, state.imgH, state.frame) * state.zoom * zoomToCanvas;
  const w = state.imgW * scale;
  const h = state.imgH * scale;
  return { x: (size - w) / 2 + ox * zoomToCanvas, y: (size - h) / 2 + oy * zoomToCanvas, w, h };
}
