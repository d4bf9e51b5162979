import { Download } from "lucide-react";
import { type DragEvent, type ReactNode, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "../lib/toast";
import { mergeClassNames } from "./mergeClassNames";

export const dragHasFiles = (event: DragEvent) => event.dataTransfer.types.includes("Files");

/** A folder comes as a file that nobody can read, and the message with it would never be sent. */
const withoutFolders = ({ items }: DataTransfer) =>
  [...items].flatMap((item) => (item.webkitGetAsEntry()?.isDirectory ? [] : (item.getAsFile() ?? [])));

interface FileDropZoneProps {
  /** Whether files can be dropped now. */
  isActive: boolean;
  onFiles: (files: File[]) => void;
  /** What becomes of them. */
  hint?: string;
  hasChatBackground?: boolean;
  className?: string;
  children: ReactNode;
}

export function FileDropZone({
  isActive,
  onFiles,
  hint,
  hasChatBackground = false,
  className,
  children,
}: FileDropZoneProps) {
  const { t } = useI18n();
  // Every child that the pointer crosses tells that it is entered and left, unless it is gone by then.
  const [entered, setEntered] = useState<readonly EventTarget[]>([]);
  if (!isActive && entered.length > 0) setEntered([]);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: dropping is a second way; the composer's button is the first.
    <div
      data-chat-background={hasChatBackground ? "" : undefined}
      className={mergeClassNames("relative", className)}
      onDragStart={(event) => {
        // A click that slips drags the picture under it, and would drop it here as a file.
        if (event.target instanceof HTMLImageElement) event.preventDefault();
      }}
      onDragEnter={(event) => {
        if (!dragHasFiles(event)) return;
        event.preventDefault();
        const { target } = event;
        if (isActive) setEntered((known) => [...known, target]);
      }}
      onDragOver={(event) => {
        if (!dragHasFiles(event)) return;
        event.preventDefault();
        event.dataTransfer.dropEffect = isActive ? "copy" : "none";
      }}
      onDragLeave={(event) => {
        if (!dragHasFiles(event)) return;
        event.preventDefault();
        const { target } = event;
        setEntered((known) =>
          known.filter((other) => other !== target && other instanceof Node && other.isConnected),
        );
      }}
      onDrop={(event) => {
        if (!dragHasFiles(event)) return;
        event.preventDefault();
        setEntered([]);
        if (!isActive) return;
        const files = withoutFolders(event.dataTransfer);
        if (files.length < event.dataTransfer.files.length) {
          appToast.info(t("Папку сюда не перетащить — выберите файлы в ней"));
        }
        if (files.length > 0) onFiles(files);
      }}
    >
      {children}
      {entered.length > 0 && (
        <div
          aria-hidden
          className="pointer-events-none absolute inset-2 z-floating flex flex-col items-center justify-center rounded-xl border-2 border-primary/50 border-dashed bg-primary-soft/90 px-3 text-center"
        >
          <Download className="mb-2 size-6 text-primary" />
          <p className="font-semibold text-sm">{t("Бросьте файлы сюда")}</p>
          <p className="text-muted-foreground text-xs">{hint ?? t("Файлы прикрепятся к сообщению")}</p>
        </div>
      )}
    </div>
  );
}
