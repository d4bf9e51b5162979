/*
 * Shows the avatar and accepts a new one from the file picker, a drop or a paste. All three routes
 * lead through take, which checks the type and stores the file; a stored file opens the crop
 * dialog, and its result goes to save. The state then runs from saving to saved, with a check mark
 * for a moment, or straight back to idle on failure. Pressing the avatar opens it in full size, or
 * opens the picker if there is none.
 */
import { Camera, Check, LoaderCircle } from "lucide-react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { takesText } from "@/shared/lib/hotkeys/isTypingTarget";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { AvatarCropDialog } from "@/shared/ui/avatar/AvatarCropDialog";
import { dragHasFiles } from "@/shared/ui/FileDropZone";
import { Lightbox } from "@/shared/ui/Lightbox";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

const TYPES = ["image/jpeg", "image/png", "image/webp", "image/gif"];
const CHECK_MARK_MS = 1600;

interface PhotoFieldProps {
  name: string;
  avatarUrl: string | null;
  onSave: (photo: File) => Promise<void>;
}

/** A photo is chosen, dropped on the old one, or pasted anywhere on the page. */
export function PhotoField({ name, avatarUrl, onSave }: PhotoFieldProps) {
  const { t } = useI18n();
  const picker = useRef<HTMLInputElement>(null);
  const [file, setFile] = useState<File | null>(null);
  const [state, setState] = useState<"idle" | "saving" | "saved">("idle");
  const [isDraggedOver, setIsDraggedOver] = useState(false);
  const [isOpen, setIsOpen] = useState(false);
  const pick = () => picker.current?.click();

  const take = (chosen: File) => {
    // Dropped and pasted files don't pass the picker's accept filter, so the type is checked here
    // for every route.
    if (TYPES.includes(chosen.type)) setFile(chosen);
    else appToast.error(t("Нужен JPEG, PNG или WebP"));
  };

  // An effect event sees the current file on each call, though the listener below is added once on
  // mount.
  const onPaste = useEffectEvent((event: ClipboardEvent) => {
    // A paste is left alone while a photo is being cropped or when it is aimed at a text field.
    if (file || takesText(event.target)) return;
    // Takes the first image and skips other files. An image of a type missing from TYPES still
    // gets to take, which shows the error.
    const image = [...(event.clipboardData?.files ?? [])].find(({ type }) => type.startsWith("image/"));
    if (!image) return;
    // Called after an image is found, so other pastes keep their usual effect.
    event.preventDefault();
    take(image);
  });
  useEffect(() => {
    document.addEventListener("paste", onPaste);
    return () => document.removeEventListener("paste", onPaste);
  }, []);

  useEffect(() => {
    if (state !== "saved") return;
    const timer = setTimeout(() => setState("idle"), CHECK_MARK_MS);
    // Clears the timer if a new save starts before the mark is gone, so it can't reset that save
    // to idle.
    return () => clearTimeout(timer);
  }, [state]);

  const save = async (photo: File) => {
    // Clearing the file closes the crop dialog before the upload begins; progress is then shown
    // over the avatar.
    setFile(null);
    setState("saving");
    // The second handler absorbs a rejection, so the promise from save still fulfils and the field
    // returns to idle without a message of its own.
    await onSave(photo).then(
      () => setState("saved"),
      () => setState("idle"),
    );
  };

  return (
    <div className="relative shrink-0">
      <button
        type="button"
        aria-label={avatarUrl ? t("Открыть фото в полный размер") : t("Загрузить фото")}
        aria-busy={state === "saving"}
        onClick={() => (avatarUrl ? setIsOpen(true) : pick())}
        onDragOver={(event) => {
          if (!dragHasFiles(event)) return;
          // Browsers allow a drop just where dragover is cancelled. Drags without files are left
          // to their default.
          event.preventDefault();
          setIsDraggedOver(true);
        }}
        onDragLeave={() => setIsDraggedOver(false)}
        onDrop={(event) => {
          // Without this the browser may open the dropped file in place of the page.
          event.preventDefault();
          setIsDraggedOver(false);
          // Of several dropped files the first is taken. The list is empty when something other
          // than a file is dropped.
          const [dropped] = event.dataTransfer.files;
          if (dropped) take(dropped);
        }}
        className={mergeClassNames(
          "relative flex rounded-full outline-none focus-visible:focus-ring",
          isDraggedOver && "focus-ring",
        )}
      >
        <Avatar name={name} src={avatarUrl} className="size-28 text-4xl hover:scale-100" />
        {state === "saving" && (
          <span className="absolute inset-0 flex items-center justify-center rounded-full bg-black/45 text-white">
            <LoaderCircle aria-hidden className="size-7 animate-spin" />
          </span>
        )}
      </button>
      <button
        type="button"
        aria-label={t("Сменить фото")}
        title={t("Сменить фото")}
        onClick={pick}
        className="absolute -right-1 -bottom-1 flex size-9 items-center justify-center rounded-full border bg-popover text-muted-foreground shadow-card outline-none transition-colors duration-hover hover:text-foreground focus-visible:focus-ring max-md:size-11 [&_svg]:size-4"
      >
        {state === "saved" ? <Check className="text-success" /> : <Camera />}
      </button>
      <input
        ref={picker}
        type="file"
        accept="image/jpeg,image/png,image/webp"
        aria-label={t("Фото профиля")}
        tabIndex={-1}
        className="hidden"
        onChange={({ currentTarget }) => {
          // The files list can be null or empty, and then nothing is chosen.
          const [chosen] = currentTarget.files ?? [];
          if (chosen) take(chosen);
          // So that the same file can be chosen again.
          currentTarget.value = "";
        }}
      />
      {file && <AvatarCropDialog file={file} onCancel={() => setFile(null)} onDone={save} />}
      {isOpen && avatarUrl && (
        <Lightbox
          items={[{ type: "image", status: "ready", src: avatarUrl, alt: name }]}
          index={0}
          onIndexChange={() => {}}
          onClose={() => setIsOpen(false)}
        />
      )}
    </div>
  );
}
