import { ImageOff } from "lucide-react";
import { useEffect, useMemo, useRef } from "react";
import { useStateWhileOpen } from "@/features/conversation/useStateWhileOpen";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { Button } from "@/shared/ui/Button";
import { sanitizeLetter } from "./sanitizeLetter";
import { SMALLEST_LETTER, watchLetter } from "./watchLetter";

interface LetterViewProps {
  messageId: string;
  html: string;
  title: string;
}

/** A letter of somebody unknown, in a frame that lets nothing out and asks nobody for pictures unasked. */
export function LetterView({ messageId, html, title }: LetterViewProps) {
  const { t } = useI18n();
  const [showsPictures, setShowsPictures] = useStateWhileOpen(`pictures of ${messageId}`, false);
  const letter = useMemo(() => sanitizeLetter(html, showsPictures), [html, showsPictures]);
  return (
    <>
      {letter.remoteResources > 0 && !showsPictures && (
        <div className="flex items-center gap-2.5 border-b bg-accent px-3.5 py-2 text-muted-foreground text-ui max-md:flex-wrap">
          <ImageOff aria-hidden className="size-4 shrink-0" />
          <span className="min-w-0 flex-1">
            {t("Изображения из интернета скрыты: так отправитель не узнает, что письмо открыто")}
          </span>
          <Button
            variant="outline"
            size="sm"
            className="max-md:h-11 max-md:w-full"
            onClick={() => setShowsPictures(true)}
          >
            {t("Показать изображения")}
          </Button>
        </div>
      )}
      <div className="bg-white p-4 md:px-6 md:py-5">
        {/* A new page gets a new frame, so that the last one is never taken for it. */}
        <LetterFrame key={letter.document} page={letter.document} messageId={messageId} title={title} />
      </div>
    </>
  );
}

interface LetterFrameProps extends Omit<LetterViewProps, "html"> {
  page: string;
}

function LetterFrame({ page, messageId, title }: LetterFrameProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const [height, setHeight] = useStateWhileOpen(`height of ${messageId}`, SMALLEST_LETTER);
  const follow = useStableCallback(setHeight);
  useEffect(() => {
    let stop = () => {};
    let request = 0;
    // Not on "load": that waits for the last picture, and a slow host would keep the end of the letter hidden.
    const begin = () => {
      const shown = frame.current?.contentDocument;
      if (!frame.current || shown?.URL !== "about:srcdoc" || shown.readyState === "loading") {
        request = requestAnimationFrame(begin);
        return;
      }
      stop = watchLetter(frame.current, shown, follow);
    };
    begin();
    return () => {
      cancelAnimationFrame(request);
      stop();
    };
  }, [follow]);
  return (
    <iframe
      ref={frame}
      title={title}
      // Without scripts, "same origin" lets nobody but the client reach in: to measure the letter.
      sandbox="allow-same-origin allow-popups allow-popups-to-escape-sandbox"
      referrerPolicy="no-referrer"
      srcDoc={page}
      className="scheme-light block w-full"
      style={{ height }}
    />
  );
}
