import { Paperclip } from "lucide-react";
import { useRef } from "react";
import type { MissingFile } from "@/entities/messages/records";
import { isSameLocalFile } from "@/entities/uploads/isSameLocalFile";
import { rememberRepickedLargeFile } from "@/entities/uploads/repickedFiles";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";

interface MissingFilesPickerProps {
  clientId: string;
  files: readonly MissingFile[];
  onResume: () => void;
}

/** A page that was reloaded has lost the files of its unsent messages: they must be chosen again. */
export default function MissingFilesPicker({ clientId, files, onResume }: MissingFilesPickerProps) {
  const { t } = useI18n();
  const input = useRef<HTMLInputElement>(null);
  const isSeveral = files.length > 1;

  const take = (picked: File[]) => {
    if (picked.length === 0) return;
    const wanted = picked.filter((file) => files.some((missing) => isSameLocalFile(file, missing)));
    if (wanted.length === 0) {
      appToast.error(t("Это другой файл — нужен «{{name}}» того же размера", { name: files[0]?.name ?? "" }));
      return;
    }
    rememberRepickedLargeFile(clientId, wanted);
    onResume();
  };

  return (
    <>
      <button
        type="button"
        className="mt-1.5 flex h-8 w-fit items-center gap-1.5 rounded-full bg-(--inset) px-3 font-medium text-primary text-ui outline-none transition-colors duration-hover hover:bg-(--inset-hover) focus-visible:focus-ring max-md:h-touch"
        onClick={() => input.current?.click()}
      >
        <Paperclip aria-hidden className="size-3.5" />
        {isSeveral ? t("Выбрать файлы") : t("Выбрать файл")}
      </button>
      <input
        ref={input}
        type="file"
        multiple={isSeveral}
        hidden
        tabIndex={-1}
        aria-hidden
        onChange={({ currentTarget }) => {
          const picked = [...(currentTarget.files ?? [])];
          currentTarget.value = "";
          take(picked);
        }}
      />
    </>
  );
}
