import { useRef, useState } from "react";
import { AvatarCropDialog } from "@/shared/ui/avatar/AvatarCropDialog";

/** A picture from this device, cut to a square. `chooser` shows nothing until there is one to cut. */
export function usePhotoChoice({ label, onDone }: { label: string; onDone: (photo: File) => void }) {
  const [picked, setPicked] = useState<File | null>(null);
  const field = useRef<HTMLInputElement>(null);
  const chooser = (
    <>
      <input
        ref={field}
        type="file"
        hidden
        accept="image/jpeg,image/png,image/webp"
        aria-label={label}
        onChange={({ target }) => {
          setPicked(target.files?.[0] ?? null);
          // The same file can then be chosen once more.
          target.value = "";
        }}
      />
      {picked && (
        <AvatarCropDialog
          file={picked}
          onCancel={() => setPicked(null)}
          onDone={(photo) => {
            setPicked(null);
            onDone(photo);
          }}
        />
      )}
    </>
  );
  return { choosePhoto: () => field.current?.click(), chooser };
}
