import { ImageOff } from "lucide-react";
import { type ComponentProps, Fragment, type ReactNode, useMemo } from "react";
import { attachmentDisplayName } from "@/entities/attachments/names";
import type { MessageAttachment } from "@/entities/attachments/records";
import { useBridgePeerReadStore } from "@/entities/bridges/stores";
import type { ThreadMessage } from "@/entities/messages/records";
import { useThreadData } from "@/features/conversation/threadData";
import { useStateWhileOpen } from "@/features/conversation/useStateWhileOpen";
import { formatClockTime } from "@/shared/lib/format/dates";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { isHttpUrl } from "@/shared/lib/safeUrl";
import { trustedPicture } from "@/shared/lib/trustedPicture";
import MessageAttachments from "@/widgets/attachments/MessageAttachments";
import { LetterView } from "@/widgets/letter-view/LetterView";
import { withoutCardPictures } from "@/widgets/message-cards/CardImageBlock";
import { MessageCard } from "@/widgets/message-cards/MessageCard";
import { BridgeButtons } from "./BridgeButtons";
import { BridgeMailHeader } from "./BridgeMailHeader";
import { splitCards } from "./splitCards";

type FilesProps = Omit<ComponentProps<typeof MessageAttachments>, "attachments">;

interface OutsideMessageProps {
  message: ThreadMessage;
  thread: { id: string; teamId?: string };
  files: FilesProps;
  drawText: (text: string) => ReactNode;
}

/** What somebody outside, or an app of theirs, has written: letters, texts with cards, files and buttons. */
export function OutsideMessage({ message, thread, files, drawText }: OutsideMessageProps) {
  const { t } = useI18n();
  const { id, text, outside, authorName, attachments } = message;
  const html = outside?.html;
  const parts = useMemo(() => (html ? [] : splitCards(text)), [html, text]);
  const pressButton = useThreadData(({ act }) => act.pressButton);
  const peerRead = useBridgePeerReadStore(({ byDialog }) => byDialog[thread.id]);
  const press = useStableCallback(async (buttonId: string) => (await pressButton?.(buttonId, id)) ?? null);

  const own = useMemo(() => attachments.filter((file) => !isForeignPicture(file)), [attachments]);
  const shown = useMemo(() => ({ ...message, attachments: own }), [message, own]);
  const beside = parts.reduce(
    (files, part) => (typeof part === "string" ? files : withoutCardPictures(files, part)),
    own,
  );
  const mail = outside?.mail && <BridgeMailHeader mail={outside.mail} />;
  return (
    <>
      {html ? (
        <div className="-mx-3.5 border-b not-first:mt-1.5">
          {mail && <div className="border-b px-3.5 pb-2">{mail}</div>}
          <LetterView
            messageId={id}
            html={html}
            title={authorName ? t("Письмо от {{name}}", { name: authorName }) : t("Письмо")}
          />
        </div>
      ) : (
        mail && <div className="-mx-3.5 mb-2 border-b px-3.5 pb-2">{mail}</div>
      )}
      {parts.map((part, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a text have no other names
        <Fragment key={index}>
          {typeof part === "string" ? (
            drawText(part)
          ) : (
            <MessageCard card={part} message={shown} thread={thread} onOpenPreview={files.onOpenPreview} />
          )}
        </Fragment>
      ))}
      {beside.length > 0 && <MessageAttachments {...files} attachments={beside} />}
      {attachments.filter(isForeignPicture).map((picture) => (
        <ForeignPicture key={picture.id} picture={picture} files={files} />
      ))}
      {pressButton && outside && (
        <BridgeButtons buttons={outside.buttons} onPress={press} className="mt-2 mb-1" />
      )}
      {peerRead?.messageId === id && (
        <span data-room-for-time="" className="h-5 pr-20 text-bubble-meta text-tiny leading-3.5">
          {t("Собеседник прочитал")} {formatClockTime(peerRead.readAt)}
        </span>
      )}
    </>
  );
}

const isForeignPicture = ({ type, url }: MessageAttachment) =>
  type === "media" &&
  url !== undefined &&
  isHttpUrl(url) &&
  new URL(url).origin !== location.origin &&
  !trustedPicture(url);

/** The picture's host would learn who reads the message, and when. */
function ForeignPicture({ picture, files }: { picture: MessageAttachment; files: FilesProps }) {
  const { t } = useI18n();
  const [isShown, setShown] = useStateWhileOpen(`picture ${picture.id}`, false);
  if (isShown) return <MessageAttachments {...files} attachments={[picture]} />;
  return (
    <button
      type="button"
      className="mt-1.5 flex h-14 w-80 max-w-full items-center gap-2.5 rounded-xl bg-(--inset,var(--accent)) px-3.5 font-medium text-ui outline-none hover:bg-(--inset-hover,var(--accent-strong)) focus-visible:focus-ring"
      onClick={() => setShown(true)}
    >
      <ImageOff aria-hidden className="size-4 shrink-0 text-muted-foreground" />
      <bdi className="min-w-0 flex-1 truncate text-start">{attachmentDisplayName(picture)}</bdi>
      <span className="text-primary">{t("Показать")}</span>
    </button>
  );
}
