import { Plug, UsersRound } from "lucide-react";
import { type Ref, useState } from "react";
import type { SidebarItem } from "@/features/sidebar-items/items";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import type { Deck } from "./deckModel";
import { ownerTone } from "./ownerTone";
import { StackCardDeck } from "./StackCardDeck";

export interface CardRowProps {
  /** A stream or a bridge. */
  item: SidebarItem;
  isActive: boolean;
  /** What of it is open: a chat of the stream, a dialog of the bridge. */
  openChatId: string | null;
  onOpen(item: SidebarItem, chatId?: string): void;
}

/** The tile opens the whole stream or bridge, the cards beside are the conversations that wait in it. */
export function OwnerCard({
  ref,
  item,
  deck,
  isActive,
  openChatId,
  onOpen,
}: CardRowProps & { ref?: Ref<HTMLDivElement>; deck: Deck }) {
  const { t } = useI18n();
  const { id, kind, title, avatarUrl } = item;
  const tone = ownerTone(id);
  const isBridge = kind === "bridge";
  const name = isBridge ? t("{{title}}, мост", { title }) : t("{{title}}, команда", { title });
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the tile is its button; a press beside it means the same
    // biome-ignore lint/a11y/useSemanticElements: a fieldset holds fields, this is a row
    <div
      ref={ref}
      role="group"
      aria-label={name}
      data-testid="sidebar-unified-row"
      data-item-id={id}
      data-item-kind={kind}
      data-stack-card="true"
      onClick={() => onOpen(item)}
      className={mergeClassNames(
        "group/owner relative isolate h-19.5 cursor-pointer select-none rounded-xl",
        isActive && "is-open-here",
      )}
    >
      {!isActive && <Backdrop key={avatarUrl} url={avatarUrl} tone={tone} />}
      <button
        type="button"
        aria-label={name}
        aria-current={isActive && openChatId === null ? "page" : undefined}
        className="absolute top-4.75 left-2 flex size-10 items-center justify-center overflow-hidden rounded-lg text-white outline-none focus-visible:focus-ring"
        style={{ backgroundColor: tone }}
      >
        <OwnerPicture key={avatarUrl} url={avatarUrl} Glyph={isBridge ? Plug : UsersRound} />
      </button>
      <StackCardDeck
        owner={item}
        deck={deck}
        openId={openChatId}
        onOpenItem={(chatId) => onOpen(item, chatId)}
      />
    </div>
  );
}

/** The owner's colours behind its cards: those of its picture, if it has one. */
function Backdrop({ url, tone }: { url: string | null; tone: string }) {
  const [isLoaded, setIsLoaded] = useState(false);
  const [hasFailed, setHasFailed] = useState(false);
  if (!url || hasFailed) {
    const backgroundImage = `linear-gradient(90deg, color-mix(in srgb, ${tone} 22%, transparent), color-mix(in srgb, ${tone} 7%, transparent) 50%, transparent 85%)`;
    return <span aria-hidden className="absolute inset-0 -z-1 rounded-xl" style={{ backgroundImage }} />;
  }
  return (
    <span
      aria-hidden
      className="absolute inset-0 -z-1 overflow-hidden rounded-xl bg-foreground/3 group-hover/owner:bg-foreground/6"
    >
      <img
        alt=""
        src={url}
        onLoad={() => setIsLoaded(true)}
        onError={() => setHasFailed(true)}
        className={mergeClassNames(
          "mask-r-from-20% mask-r-to-90% size-full scale-125 object-cover blur-lg saturate-150 transition-opacity duration-panel",
          isLoaded ? "opacity-30" : "opacity-0",
        )}
      />
    </span>
  );
}

function OwnerPicture({ url, Glyph }: { url: string | null; Glyph: typeof Plug }) {
  const [hasFailed, setHasFailed] = useState(false);
  if (!url || hasFailed) return <Glyph aria-hidden className="size-[18px]" />;
  return (
    <img alt="" src={url} onError={() => setHasFailed(true)} className="size-full scale-114 object-cover" />
  );
}
