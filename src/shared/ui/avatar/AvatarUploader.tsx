import { Camera, LoaderCircle } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { normalizeAvatarImage } from "@/shared/lib/images/normalizeAvatarImage";
import { dragHasFiles } from "../FileDropZone";
import { mergeClassNames } from "../mergeClassNames";

const MIB = 1024 * 1024;
const MAX_SIZE = 5 * MIB;
const TYPES = ["image/jpeg", "image/png", "image/webp"];

interface AvatarUploaderProps {
  /** The stored picture. A new one takes the place of what was picked. */
  initialAvatar: string | null;
  /** Without a file: why it can't be taken. */
  onDrop: (file: File | null, error?: string) => void;
  acceptedTypes?: readonly string[];
  shape?: "round" | "square";
  isPending?: boolean;
}

/** A picture that is changed by a click, or by dropping a file on it. */
export function AvatarUploader({
  initialAvatar,
  onDrop,
  acceptedTypes = TYPES,
  shape = "round",
  isPending = false,
}: AvatarUploaderProps) {
  const { t } = useI18n();
  const chooser = useRef<HTMLInputElement>(null);
  const lastPicked = useRef<File>(null);
  const [picked, setPicked] = useState<{ url: string; over: string | null } | null>(null);
  const [isDraggedOver, setDraggedOver] = useState(false);

  useEffect(
    () => () => {
      lastPicked.current = null;
    },
    [],
  );
  const url = picked?.url;
  useEffect(() => () => (url ? URL.revokeObjectURL(url) : undefined), [url]);
  // The picture that it was picked over is gone, so the stored one is news.
  if (picked && picked.over !== initialAvatar) setPicked(null);

  const findFault = ({ size, type }: File): string | undefined => {
    if (size === 0) return t("Файл пустой. Выберите другой файл.");
    if (!acceptedTypes.includes(type)) {
      const formats = acceptedTypes
        .map((accepted) => accepted.replace("image/", "").toUpperCase())
        .join(", ");
      return t("Недопустимый тип файла. Допустимы: {{formats}}.", { formats });
    }
    return size > MAX_SIZE
      ? t("Размер файла превышает {{size}}MB.", { size: (MAX_SIZE / MIB).toFixed(1) })
      : undefined;
  };

  const take = async (file: File | undefined) => {
    if (!file) return;
    lastPicked.current = file;
    const picture = await normalizeAvatarImage(file);
    // Another one was picked meanwhile, or nobody waits any more.
    if (lastPicked.current !== file) return;
    const fault = findFault(picture);
    if (fault) return onDrop(null, fault);
    setPicked({ url: URL.createObjectURL(picture), over: initialAvatar });
    onDrop(picture);
  };

  const shown = picked?.url ?? initialAvatar;
  const rounding = shape === "round" ? "rounded-full" : "rounded-2xl";
  const choose = () => chooser.current?.click();
  return (
    <div className="relative size-24 shrink-0">
      <button
        type="button"
        aria-label={t("Загрузить аватар")}
        aria-busy={isPending}
        onClick={choose}
        onDragOver={(event) => {
          if (!dragHasFiles(event)) return;
          event.preventDefault();
          setDraggedOver(true);
        }}
        onDragLeave={() => setDraggedOver(false)}
        onDrop={(event) => {
          event.preventDefault();
          setDraggedOver(false);
          void take(event.dataTransfer.files[0]);
        }}
        className={mergeClassNames(
          "group relative flex size-full items-center justify-center overflow-hidden bg-muted text-muted-foreground outline-none transition-transform duration-hover focus-visible:focus-ring",
          rounding,
          isDraggedOver && "scale-105 focus-ring",
        )}
      >
        {shown ? (
          <img src={shown} alt="Avatar" className="size-full object-cover" />
        ) : (
          <Camera className="size-7" />
        )}
        <span
          aria-hidden
          className={mergeClassNames(
            "absolute inset-0 flex items-center justify-center bg-black/45 text-white opacity-0 transition-opacity duration-hover",
            isPending ? "opacity-100" : shown && "group-hover:opacity-100",
          )}
        >
          {isPending ? <LoaderCircle className="size-7 animate-spin" /> : <Camera className="size-7" />}
        </span>
      </button>
      <button
        type="button"
        aria-label={t("Загрузить фото")}
        title={t("Загрузить фото")}
        onClick={choose}
        className="absolute -right-0.5 -bottom-0.5 flex size-8 items-center justify-center rounded-full border bg-popover text-muted-foreground shadow-card outline-none transition-colors duration-hover after:absolute after:-inset-1.5 hover:text-foreground focus-visible:focus-ring"
      >
        <Camera aria-hidden className="size-4" />
      </button>
      <input
        ref={chooser}
        type="file"
        accept={acceptedTypes.join(",")}
        aria-label={t("Загрузить фото")}
        tabIndex={-1}
        className="hidden"
        onChange={({ currentTarget }) => {
          void take(currentTarget.files?.[0]);
          // So that the same file can be chosen again.
          currentTarget.value = "";
        }}
      />
    </div>
  );
}
