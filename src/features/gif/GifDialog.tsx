import { LoaderCircle } from "lucide-react";
import { useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Dialog, DialogContent, DialogTitle } from "@/shared/ui/Dialog";
import { moveInGrid } from "@/shared/ui/moveInGrid";
import { ChatPickerSearchField } from "@/shared/ui/pickers/ChatPickerSearchField";
import type { GifResult } from "./api";
import { useGifSearch } from "./useGifSearch";

interface GifDialogProps {
  isOpen: boolean;
  onPick: (gif: GifResult) => void;
  onClose: () => void;
}

export default function GifDialog({ isOpen, onPick, onClose }: GifDialogProps) {
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <DialogContent className="flex h-[min(560px,calc(100dvh-2rem))] flex-col gap-3 overflow-hidden sm:max-w-lg">
        <DialogTitle>GIF</DialogTitle>
        <GifSearch onPick={onPick} />
        <p className="text-right text-faint-foreground text-tiny">Powered by GIPHY</p>
      </DialogContent>
    </Dialog>
  );
}

function GifSearch({ onPick }: Pick<GifDialogProps, "onPick">) {
  const { t } = useI18n();
  const [text, setText] = useState("");
  const { state, gifs, hasMore, showMore } = useGifSearch(text);
  const isEmpty = gifs.length === 0;
  return (
    <>
      <ChatPickerSearchField
        value={text}
        onChange={setText}
        placeholder={t("Поиск GIF")}
        ariaLabel={t("Поиск GIF")}
        showEnterHint={false}
      />
      <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
        {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys lead through the buttons in it */}
        <div className="grid grid-cols-3 gap-1.5" onKeyDown={moveInGrid}>
          {gifs.map((gif) => (
            <button
              key={gif.id}
              type="button"
              title={gif.title || undefined}
              aria-label={gif.title || "GIF"}
              className="overflow-hidden rounded-lg bg-muted outline-none focus-visible:focus-ring"
              onClick={() => onPick(gif)}
            >
              <img
                src={gif.previewUrl}
                alt={gif.title}
                loading="lazy"
                referrerPolicy="no-referrer"
                style={{ aspectRatio: gif.aspectRatio }}
                className="w-full object-cover"
              />
            </button>
          ))}
        </div>
        {isEmpty && state !== "loading" && (
          <p role="status" className="py-12 text-center text-muted-foreground text-sm">
            {state === "error" ? t("Не удалось загрузить GIF") : t("Ничего не нашлось")}
          </p>
        )}
        {state === "loading" && (
          <LoaderCircle
            role="status"
            aria-label={t("Загрузка")}
            className="mx-auto my-4 size-6 animate-spin text-muted-foreground"
          />
        )}
        {state !== "loading" && hasMore && (
          <Button variant="secondary" className="mt-2 w-full" onClick={showMore}>
            {t("Ещё")}
          </Button>
        )}
      </div>
    </>
  );
}
