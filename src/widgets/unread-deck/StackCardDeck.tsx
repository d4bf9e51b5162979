/*
 * Draws a pile of three card layers, of which the upper one carries the chat that is shown and the
 * middle one gets a face only while a turn runs. useDeckTurns picks the shown and the rising face,
 * useDeckSwipe turns gestures into turns, and both work on the one stack element held by a ref.
 * The flip and the shake find their layers by the data-part names, so these must stay the same as
 * in deckMotion. The pull of a finger arrives as the CSS variable --pull, which moves and tilts
 * the upper layer without a render.
 */
import { BellOff, ChevronRight, Pin } from "lucide-react";
import { type KeyboardEvent, type ReactNode, useId, useRef } from "react";
import type { SidebarItem } from "@/features/sidebar-items/items";
import { windowKindOf } from "@/features/sidebar-items/useOpenSidebarItem";
import { useIsDetachedWindowOpen } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ListTime } from "@/shared/ui/ListTime";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { OpenInWindowChip } from "@/shared/ui/OpenInWindowChip";
import { CallPresenceBadge } from "@/widgets/lists/CallPresenceBadge";
import { LineText } from "@/widgets/lists/LineText";
import { UnreadBadge } from "@/widgets/lists/UnreadBadge";
import type { Deck, DeckFace } from "./deckModel";
import { useDeckSwipe } from "./useDeckSwipe";
import { useDeckTurns } from "./useDeckTurns";

interface StackCardDeckProps {
  owner: SidebarItem;
  deck: Deck;
  /** The chat that is open beside the list. */
  openId: string | null;
  /**
   * Gets the id of the card's chat, not that of the owner.
   */
  onOpenItem(faceId: string): void;
}

/**
 * While the stack has data-pulled the transition is off, so the card stays with the pointer; once
 * the attribute goes, the same classes let it spring back.
 */
const LAYER_CLASS =
  "absolute inset-0 transition-[translate,rotate] duration-spring ease-spring in-data-pulled:transition-none motion-reduce:transition-none";
/**
 * Shared by all three layers, which differ in opacity: 0.4 for the last, 0.7 for the next and full
 * for the top. The flip starts and ends at these values.
 */
const GROUND_CLASS = "absolute inset-0 rounded-lg bg-card shadow-xs ring-1 ring-border dark:bg-popover";

/** The conversations of a stream or a bridge as a stack of cards. The upper one opens; a swipe turns to the next that waits. */
export function StackCardDeck({ owner, deck, openId, onOpenItem }: StackCardDeckProps) {
  const { t } = useI18n();
  // The button is named by the chat's title alone; the rest of the card is tied to it as a
  // description through this id.
  const detailsId = useId();
  const stack = useRef<HTMLDivElement>(null);
  // The key holds the kind as well as the id, so a stream and a bridge with equal ids don't share
  // the card that was laid on top.
  const { shown, rising, hasNext, turn } = useDeckTurns(stack, deck, `${owner.kind}:${owner.id}`, openId);
  // A swipe to either side goes forward; only the left arrow key goes back.
  const { handlers, isClick } = useDeckSwipe(stack, () => turn(1));
  const isBridge = owner.kind === "bridge";
  const isOpen = shown !== undefined && shown.id === openId;

  // Sits on the card button, so arrows turn cards while it has focus. Other keys pass untouched,
  // which leaves Enter and Space to open the chat.
  const turnByArrow = (event: KeyboardEvent) => {
    if (event.key !== "ArrowRight" && event.key !== "ArrowLeft") return;
    event.preventDefault();
    turn(event.key === "ArrowRight" ? 1 : -1);
  };
  return (
    <div
      ref={stack}
      // The click that ends a swipe opens nothing, neither the chat nor the row around.
      onClickCapture={(event) => !isClick() && event.stopPropagation()}
      data-testid="stack-card-deck"
      data-shown-id={shown?.id}
      data-has-next={hasNext || undefined}
      className="group/deck group/row absolute top-1 right-px bottom-3 left-14 isolate [--pull:0]"
    >
      <div data-part="last" className="absolute inset-x-2 inset-y-0 z-1 translate-y-1.5">
        <div data-part="last-ground" className={`${GROUND_CLASS} opacity-40`} />
      </div>
      <div data-part="next" className="absolute inset-x-1 inset-y-0 z-2 translate-y-[3px]">
        <div data-part="next-ground" className={`${GROUND_CLASS} opacity-70`} />
        {rising && (
          <div data-part="next-face" className="absolute inset-0">
            <CardFace owner={owner} face={rising} total={totalOf(owner, deck)} />
          </div>
        )}
      </div>
      <div
        data-part="top"
        data-stack-swipe=""
        {...handlers}
        className={`${LAYER_CLASS} z-3 touch-pan-y translate-x-[calc(var(--pull)*28px)] translate-y-[calc(max(var(--pull),var(--pull)*-1)*-3px)] rotate-[calc(var(--pull)*2deg)]`}
      >
        <div
          data-part="top-ground"
          className={mergeClassNames(
            GROUND_CLASS,
            "transition-shadow duration-hover group-hover/deck:ring-input",
            isOpen && "ring-primary/50 group-hover/deck:ring-primary/50",
          )}
        />
        <div data-part="top-face" className="absolute inset-0">
          {shown ? (
            <button
              type="button"
              aria-label={shown.title}
              aria-describedby={detailsId}
              aria-current={isOpen ? "page" : undefined}
              aria-keyshortcuts="ArrowLeft ArrowRight"
              data-testid="stack-card-face"
              onClick={(event) => {
                // The deck lies inside a row; without this the same click would go on to the
                // handlers of the elements around.
                event.stopPropagation();
                onOpenItem(shown.id);
              }}
              onKeyDown={turnByArrow}
              className="absolute inset-0 rounded-lg text-start outline-none focus-visible:focus-ring-inside"
            >
              <CardFace id={detailsId} owner={owner} face={shown} total={totalOf(owner, deck)} />
            </button>
          ) : (
            <CardFace
              owner={owner}
              face={{ title: isBridge ? t("Мост") : owner.title, preview: "", ts: null, call: null }}
              total={owner.unreadCount}
            />
          )}
          {hasNext && (
            <button
              type="button"
              tabIndex={-1}
              title={t("Следующий непрочитанный")}
              aria-label={t("Следующий непрочитанный")}
              data-testid="stack-card-next"
              onMouseDown={(event) => event.preventDefault()}
              onClick={(event) => {
                // This button is a sibling of the card button, so only the elements around the
                // deck have to be kept from seeing the click.
                event.stopPropagation();
                turn(1);
              }}
              className="absolute top-0.5 right-1 flex size-5 items-center justify-center rounded-md bg-card row-action text-muted-foreground outline-none hover:bg-muted hover:text-foreground dark:bg-popover [@media(hover:none)]:hidden"
            >
              <ChevronRight aria-hidden className="size-3.5 rtl:rotate-180" />
            </button>
          )}
        </div>
      </div>
    </div>
  );
}

/**
 * The larger of two counts that may disagree. Cards with 2 and 3 unread under an owner that says 4
 * give 5; an owner that says 12 keeps 12, as the deck need not hold every chat. An empty deck sums
 * to 0, so the owner's count stands.
 */
const totalOf = ({ unreadCount }: SidebarItem, { faces }: Deck) =>
  Math.max(
    unreadCount,
    [...faces.values()].reduce((sum, { unread }) => sum + unread, 0),
  );

interface CardFaceProps {
  /**
   * Set for the shown card only; the rising one goes without, so no id is in the page twice.
   */
  id?: string;
  owner: SidebarItem;
  /**
   * Only what is drawn, so that the card for an empty deck can be made up without an id or an
   * unread count.
   */
  face: Pick<DeckFace, "title" | "preview" | "ts" | "call">;
  /** Unread messages of all of them. */
  total: number;
}

/**
 * Mixes two sources: title, preview, time and call come from the face, while the marks, the
 * mentions and the badge belong to the owner and stay the same as cards turn. A running call takes
 * the place of the preview.
 */
function CardFace({ id, owner, face, total }: CardFaceProps) {
  const { t } = useI18n();
  const { isMuted, isMentioned, mentionCount, reactionCount } = owner;
  // Asks about the owner's window, not the chat's; while it is open, its chip stands where the
  // time would be.
  const isInWindow = useIsDetachedWindowOpen(windowKindOf(owner), owner.id);
  const marks: ReactNode = (
    <>
      {isMuted && (
        <BellOff
          role="img"
          aria-label={t("Уведомления: только упоминания")}
          className="size-3 text-faint-foreground"
        />
      )}
      {owner.pinnedAt !== null && (
        <Pin role="img" aria-label={t("Закреплён")} className="size-3 fill-current text-faint-foreground" />
      )}
    </>
  );
  return (
    <span id={id} className="flex h-full flex-col justify-center pr-2 pl-2.5">
      <span className="flex items-center gap-1 text-muted-foreground text-tiny">
        <span className="truncate">
          {face.title === owner.title && owner.kind === "stream" ? t("Команда") : owner.title}
        </span>
        {marks}
        <span className="ms-auto shrink-0 ps-2 group-hover/deck:in-data-has-next:invisible">
          {isInWindow ? <OpenInWindowChip /> : <ListTime at={face.ts} />}
        </span>
      </span>
      <span className={`truncate text-ui ${total > 0 ? "font-semibold" : "font-medium"}`}>{face.title}</span>
      <span className="flex h-5 items-center gap-2">
        <span className="min-w-0 flex-1 truncate text-muted-foreground text-xs">
          {face.call ? (
            <CallPresenceBadge
              state={face.call.callState}
              participantCount={face.call.callParticipantCount}
              participants={face.call.callParticipants}
              className="align-middle"
            />
          ) : (
            <LineText text={face.preview} />
          )}
        </span>
        <UnreadBadge
          count={total}
          isMentioned={isMentioned}
          mode={isMuted ? "mentions" : "all"}
          mentionCount={mentionCount}
          reactionCount={reactionCount}
        />
      </span>
    </span>
  );
}
