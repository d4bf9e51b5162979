/*
 * Draws a whole card and owns the way its answers take. Stored entries and the blocks give the
 * form, which goes down to the blocks in one state object together with the lock and the
 * callbacks. A block calls back to set a field or to answer; an answer takes the tap lock, is
 * sent, and then is either recorded or frees the lock. Personal cards keep form and submission per
 * message and revision in the user's store, while shared ones keep entries that are weighed
 * against the card as it stands now.
 */
import { CircleAlert, Eye, LayoutGrid, type LucideIcon, User } from "lucide-react";
import { memo, useState } from "react";
import {
  type CardChoice,
  recordCardSubmission,
  setCardFormValue,
  useCardUserState,
} from "@/entities/messages/cardAnswersStore";
import type { MessageCard } from "@/entities/messages/cards";
import type { ThreadMessage } from "@/entities/messages/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { CardBlockView } from "./CardBlockView";
import { buildCardAnswerFields, enteredUpon } from "./cardFields";
import { useCardHost } from "./cardHost";
import type { CardPlace, CardState } from "./cardState";
import { markSharedFormSent, setSharedCardEntry, useCardTapLock, useSharedCardEntries } from "./cardTaps";
import { useCardActionSender } from "./useCardActionSender";

interface QloCardViewProps extends Pick<CardState, "openPicture"> {
  card: MessageCard;
  message: Pick<
    ThreadMessage,
    | "id"
    | "type"
    | "createdAt"
    | "authorName"
    | "authorDigitalUserId"
    | "authorDigitalUserName"
    | "attachments"
  >;
  place: CardPlace;
}

/** A card of an app: what it shows, and the answers that it takes. */
export const QloCardView = memo(function QloCardView({
  card,
  message,
  place,
  openPicture,
}: QloCardViewProps) {
  const { t } = useI18n();
  const host = useCardHost();
  const { id: messageId, authorDigitalUserId: botId, createdAt, attachments } = message;
  // Only an app can tell its readers apart.
  const isPersonal = card.personal === true && Boolean(botId);
  // A card without a revision counts as 0, so the stores below get a number in either case.
  const { blocks, rev = 0 } = card;

  const { send, pendingActionId, canSend } = useCardActionSender(messageId);
  // The card goes in as its JSON text, so a new object with the same content gives the same
  // string, while a changed card gives another.
  const { tapLocked, registerTap, releaseTap, localChoice } = useCardTapLock(messageId, JSON.stringify(card));
  const own = useCardUserState(messageId, rev, isPersonal);
  const entries = useSharedCardEntries(messageId, rev);
  // For a shared card this is worked out anew on each render, since an entry may have to give way
  // once the blocks have changed.
  const form = isPersonal ? (own?.form ?? {}) : enteredUpon(blocks, entries);
  const [isAppMissing, setAppMissing] = useState(false);
  // A personal card stays locked once it was submitted. A shared one has no submission of its own
  // here and depends on the tap lock.
  const isLocked = pendingActionId !== null || tapLocked || isAppMissing || own?.submitted !== undefined;

  async function answer(choice: CardChoice, fields?: Record<string, string> | false) {
    if (isLocked) return;
    // The tap is registered before the wait, so the lock doesn't depend on how long sending takes.
    registerTap(choice);
    // `false` stands for an answer without fields and is sent as undefined.
    const result = await send(choice.id, fields || undefined);
    // Anything but "accepted" frees the tap, so that a failed answer can be given again. After
    // "app-missing" the card stays locked all the same, through the state set below.
    if (result !== "accepted") releaseTap();
    else if (isPersonal) recordCardSubmission(messageId, rev, choice, Date.now());
    else if (choice.kind === "action" && fields) markSharedFormSent(messageId, rev);
    if (result === "app-missing") setAppMissing(true);
  }

  // Stays empty for an author without a bot id or a host that can't resolve it; the blocks then
  // get no `openOwnScreen` at all.
  const installationId = botId && host.resolveAppInstallation?.(botId);
  const { openAppScreen } = host;
  const state: CardState = {
    messageId,
    createdAt,
    rev,
    place,
    attachments,
    openPicture,
    isLocked,
    form,
    pendingId: pendingActionId,
    choice: isPersonal ? (own?.submitted?.choice ?? (tapLocked ? localChoice : undefined)) : localChoice,
    setField(fieldId, text) {
      // Built with an empty form, so it is what the card itself holds, not what was typed. If a
      // stepper at 3 is set to 5, the entry is text "5" upon "3"; should the card then come with
      // 4, "3" no longer matches and the 5 is dropped.
      const upon = buildCardAnswerFields(blocks, {})[fieldId] ?? "";
      if (isPersonal) setCardFormValue(messageId, rev, fieldId, text, Date.now());
      else setSharedCardEntry(messageId, rev, fieldId, { text, upon });
    },
    answer: canSend ? (...given) => void answer(...given) : undefined,
    // Untouched fields are included with what the card holds: a slider with min 1 and no value
    // reads as "1".
    readFields: () => buildCardAnswerFields(blocks, form),
    openOwnScreen:
      installationId && openAppScreen ? (screen) => openAppScreen(installationId, screen) : undefined,
  };

  return (
    <div
      data-testid="qlo-card"
      className="mt-1.5 flex w-100 min-w-52 max-w-full flex-col gap-2.5 rounded-xl border bg-card p-3 text-foreground md:select-text"
    >
      <CardHeader message={message} appName={card.app?.name} />
      {blocks.map((block, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: blocks have no ids
        <CardBlockView key={index} block={block} index={index} card={state} />
      ))}
      {card.hasUnsupportedBlocks && (
        <Notice icon={CircleAlert}>{t("Часть карточки не поддерживается — обновите приложение")}</Notice>
      )}
      {isAppMissing && (
        <Notice icon={CircleAlert}>{t("Приложение больше не в чате — карточка неактивна")}</Notice>
      )}
      {own?.submitted && <Notice icon={Eye}>{t("Ответ отправлен — видите только вы")}</Notice>}
    </div>
  );
});

interface CardHeaderProps {
  message: QloCardViewProps["message"];
  /** As the card itself names it. */
  appName: string | undefined;
}

function CardHeader({ message, appName }: CardHeaderProps) {
  const { t } = useI18n();
  const { resolveAppName } = useCardHost();
  const { type, authorDigitalUserId: botId, authorName: name } = message;
  const isApp = Boolean(botId) || type === "digital_message";
  // The name on the message goes first, then the one the host knows for the bot, then the card's
  // own. The last two need a bot id, so an app message with neither id nor name gets no header.
  const app = message.authorDigitalUserName || (botId && (resolveAppName?.(botId) || appName));
  const text = isApp ? app : t("Карточка от {{name}}", { name });
  if (!text) return null;
  const Icon = isApp ? LayoutGrid : User;
  return (
    <p className="flex min-w-0 items-center gap-1.5 text-muted-foreground text-xs">
      <Icon aria-hidden className="size-3.5 shrink-0" />
      <span className="truncate">{text}</span>
    </p>
  );
}

const Notice = ({ icon: Icon, children }: { icon: LucideIcon; children: string }) => (
  <p className="flex gap-1.5 text-muted-foreground text-xs">
    <Icon aria-hidden className="mt-px size-3.5 shrink-0" />
    {children}
  </p>
);
