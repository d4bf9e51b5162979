import { Camera } from "lucide-react";

/** The small camera at a photo's edge. */
export const CAMERA_CLASS =
  "absolute right-0 bottom-0 flex size-8 items-center justify-center rounded-full bg-popover text-muted-foreground shadow-popover";

interface CameraButtonProps {
  label: string;
  disabled: boolean;
  onClick: () => void;
}

export function CameraButton({ label, disabled, onClick }: CameraButtonProps) {
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      disabled={disabled}
      onClick={onClick}
      className={`${CAMERA_CLASS} outline-none transition-colors duration-hover after:absolute after:-inset-1.5 hover:text-foreground focus-visible:focus-ring disabled:opacity-45`}
    >
      <Camera aria-hidden className="size-4" />
    </button>
  );
}
