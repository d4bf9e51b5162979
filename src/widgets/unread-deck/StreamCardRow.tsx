import { UsersRound } from "lucide-react";
import { useState } from "react";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import type { SidebarItem } from "@/features/sidebar-items/items";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useInView } from "@/shared/lib/react/useInView";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { ownerTone } from "./ownerTone";
import { StackCardDeck } from "./StackCardDeck";
import { useStreamDeck } from "./useStreamDeck";

interface StreamCardRowProps {
  item: SidebarItem;
  isActive: boolean;
  /** The chat of the stream that is open. */
  openChatId: string | null;
  onOpen(item: SidebarItem, chatId?: string): void;
}

/** A stream in the list: its tile opens it, the cards beside are the chats that wait in it. */
export function StreamCardRow({ item, isActive, openChatId, onOpen }: StreamCardRowProps) {
  const { t } = useI18n();
  const { id, title, avatarUrl } = item;
  const [ref, isNear] = useInView({ rootMargin: "200px", freezeOnceVisible: true });
  const deck = useStreamDeck(useActiveWorkspaceId(), item, openChatId, isNear);
  const tone = ownerTone(id);
  const name = t("{{title}}, команда", { title });
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the tile is its button; a press beside it means the same
    // biome-ignore lint/a11y/useSemanticElements: a fieldset holds fields, this is a row
    <div
      ref={ref}
      role="group"
      aria-label={name}
      data-testid="sidebar-unified-row"
      data-item-id={id}
      data-item-kind={item.kind}
      data-stack-card="true"
      onClick={() => onOpen(item)}
      style={
        isActive
          ? undefined
          : {
              backgroundImage: `linear-gradient(90deg, color-mix(in srgb, ${tone} 22%, transparent), color-mix(in srgb, ${tone} 7%, transparent) 50%, transparent 85%)`,
            }
      }
      className={mergeClassNames(
        "relative h-[78px] cursor-pointer select-none rounded-xl",
        isActive && "is-open-here",
      )}
    >
      <button
        type="button"
        aria-label={name}
        aria-current={isActive && openChatId === null ? "page" : undefined}
        className="absolute top-[19px] left-2 flex size-10 items-center justify-center overflow-hidden rounded-lg text-white outline-none focus-visible:focus-ring"
        style={{ backgroundColor: tone }}
      >
        <OwnerPicture key={avatarUrl} url={avatarUrl} />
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

function OwnerPicture({ url }: { url: string | null }) {
  const [hasFailed, setHasFailed] = useState(false);
  if (!url || hasFailed) return <UsersRound aria-hidden className="size-[18px]" />;
  return (
    <img alt="" src={url} onError={() => setHasFailed(true)} className="size-full scale-114 object-cover" />
  );
}
