import { useMemo, useState } from "react";
import type { MessageReaction } from "@/entities/messages/records";
import { EmojiText } from "@/features/emoji/EmojiText";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import type { People } from "./people";
import type { Reactor } from "./ReactorsPopup";
import { firstReactionNews, groupReactions, nextReactionNews } from "./reactionGroups";
import { useHoverPopup } from "./useHoverPopup";

const ReactorsPopup = lazyAfterStart(() => import("./ReactorsPopup"));

interface ReactionPlatesProps {
  reactions: readonly MessageReaction[];
  /** Those that the row was first drawn with: only later ones come with a motion. */
  firstReactions: readonly MessageReaction[];
  people: People;
  /** Without it they can only be looked at. */
  onToggle?: (emoji: string) => void;
}

const MAX_AVATARS = 2;

/** The reactions under a message. */
export function ReactionPlates({ reactions, firstReactions, people: known, onToggle }: ReactionPlatesProps) {
  const groups = useMemo(() => groupReactions(reactions), [reactions]);
  const popup = useHoverPopup();

  const [news, setNews] = useState(() => firstReactionNews(groupReactions(firstReactions)));
  const nextNews = nextReactionNews(news, groups);
  if (nextNews !== news) setNews(nextNews);

  const plates = groups.map(({ emoji, reactions: given }) => {
    const people = given.map(({ userId, userName }): Reactor & { isViewer: boolean } => ({
      id: String(userId),
      isViewer: known.isViewer(userId),
      ...known.find(userId, userName),
    }));
    const isMine = people.some((person) => person.isViewer);
    return { emoji, isMine, people: people.toSorted((a, b) => Number(b.isViewer) - Number(a.isViewer)) };
  });
  const opened = plates.find(({ emoji }) => emoji === popup.openKey);
  const Plate = onToggle ? "button" : "span";

  return (
    <div className="mt-1.5 flex flex-wrap gap-1">
      {plates.map(({ emoji, isMine, people }) => {
        const restCount = people.length - MAX_AVATARS;
        return (
          <Plate
            key={emoji}
            {...(onToggle
              ? { type: "button", "aria-pressed": isMine, onClick: () => onToggle(emoji) }
              : { "data-readonly": "true" })}
            data-testid={`reaction-pill-${emoji}`}
            data-mine={isMine || undefined}
            data-just-added={nextNews.grown.has(emoji) || undefined}
            className={mergeClassNames(
              "relative flex h-6 max-w-full select-none items-center gap-1.5 rounded-full pr-1 pl-2 outline-none transition-[background-color,scale,opacity] duration-hover focus-visible:focus-ring pointer-coarse:h-8",
              restCount > 0 && "pr-2",
              nextNews.entered.has(emoji) && "starting:scale-50 starting:opacity-0",
              isMine
                ? "bg-primary/15 text-primary ring-1 ring-primary/40 ring-inset"
                : "bg-(--inset) text-muted-foreground",
              onToggle && !isMine && "hover:bg-(--inset-hover)",
            )}
            {...popup.triggerProps(emoji)}
          >
            <span className="sr-only">{`${emoji}: ${people.map(({ name }) => name).join(", ")}`}</span>
            <span
              aria-hidden
              key={nextNews.beats.get(emoji)}
              className={mergeClassNames(
                "max-w-24 overflow-clip whitespace-nowrap text-ui leading-6 transition-[scale] duration-spring ease-spring",
                nextNews.beats.has(emoji) && "starting:scale-150",
              )}
            >
              <EmojiText text={emoji} />
            </span>
            <span aria-hidden className="inline-flex items-center">
              {people.slice(0, MAX_AVATARS).map(({ id, name, avatarUrl }, index) => (
                <Avatar
                  key={id}
                  name={name}
                  src={avatarUrl}
                  size="xs"
                  className={mergeClassNames("hover:scale-100", index > 0 && "-ms-1")}
                />
              ))}
              {restCount > 0 && <span className="ms-1 font-semibold text-tiny">+{restCount}</span>}
            </span>
          </Plate>
        );
      })}
      {popup.anchor && (
        <ReactorsPopup popup={popup} emoji={opened?.emoji ?? ""} people={opened?.people ?? []} />
      )}
    </div>
  );
}
