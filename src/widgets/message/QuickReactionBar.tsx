import { Menu } from "@base-ui/react/menu";
import { ChevronDown } from "lucide-react";
import { type KeyboardEvent, type MouseEvent, useEffect, useRef, useState } from "react";
import type { MessageReaction } from "@/entities/messages/records";
import { EmojiText } from "@/features/emoji/EmojiText";
import { useQuickReactions } from "@/features/message-actions/reactionUsage";
import { ignoreSecondPress } from "@/shared/lib/gestures/ignoreSecondPress";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import type { People } from "./people";

const PALETTE = [
  "👍 👌 🤙 🙌 👎 ❤️ 🔥 💯 ✅ ☑️ ❌ ⚠️ ❓ ❗️ 👀 🫡 😂 🤣 😄 😅 🙂 😉 😊 😍 🥰 😘 😮 😯 🤯 😱 😢 😭",
  "😡 🤬 🙄 😬 😐 🤔 🤨 🧐 😴 🥲 🤗 🤫 🤐 😎 🤓 🥳 🎉 🙏 👏 💪 🤝 ✍️ 🫶 🤞 ⚡️ 💥 ⭐️ 🌟 🌈 ☀️ 🍾 🥂",
  "🍺 ☕️ 🍕 🎂 🚀 🛠 🐛 💡 📌 🔔 ⏰ 📈 📉 💰 🏆 🥇 😁 🤩 🤮 💩 ➕ ➖ 0️⃣ 1️⃣ 2️⃣ 3️⃣ 4️⃣ 5️⃣ 6️⃣ 7️⃣ 8️⃣ 9️⃣",
].flatMap((line) => line.split(" "));

interface QuickReactionBarProps {
  reactions: readonly MessageReaction[];
  people: People;
  onSelect: (emoji: string) => void;
  /** In a menu the emoji are entries of it, so that the arrow keys reach them. */
  isInMenu?: boolean;
  onExpand?: () => void;
}

/** Of the whole list. */
const COLUMNS = 6;

const CHOICE_CLASS =
  "flex size-8 min-w-0 select-none items-center justify-center rounded-full text-lg leading-none outline-none transition-colors duration-hover hover:bg-accent focus-visible:focus-ring data-highlighted:bg-accent aria-checked:bg-primary-soft aria-pressed:bg-primary-soft max-md:size-[40px]";

/** The emoji that the viewer uses most, and behind them all others. */
export function QuickReactionBar({
  reactions,
  people,
  onSelect,
  isInMenu = false,
  onExpand,
}: QuickReactionBarProps) {
  const { t } = useI18n();
  const [isExpanded, setIsExpanded] = useState(false);
  const quick = useQuickReactions();
  const chosen = new Set(
    reactions.flatMap(({ reaction, userId }) => (people.isViewer(userId) ? reaction : [])),
  );

  // The button that had the focus is gone then.
  const bar = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (isExpanded) bar.current?.querySelector<HTMLElement>("button, [role^=menuitem]")?.focus();
  }, [isExpanded]);

  const expand = (event: MouseEvent) => {
    // An emoji takes the place of the arrow. The keyboard may choose it at once.
    if (event.detail > 0) ignoreSecondPress(event);
    setIsExpanded(true);
    onExpand?.();
  };
  const label = t("Показать все реакции");
  const expandClass = mergeClassNames(CHOICE_CLASS, "bg-accent text-muted-foreground hover:bg-accent-strong");
  const arrow = <ChevronDown aria-hidden className="size-4" />;

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't stand in a menu
    <div
      ref={bar}
      role="group"
      aria-label={t("Выбор реакции")}
      className={mergeClassNames(
        "border border-border bg-popover text-popover-foreground shadow-popover",
        isExpanded
          ? "grid h-[264px] w-[min(296px,calc(100vw-1rem))] grid-cols-6 place-items-center gap-y-1 overflow-y-auto overscroll-contain rounded-xl p-1.5"
          : "flex w-fit max-w-[calc(100vw-16px)] items-center gap-[2px] rounded-full p-[4px]",
      )}
      onKeyDown={isInMenu ? (event) => moveAcross(event, isExpanded ? COLUMNS : Infinity) : undefined}
    >
      {(isExpanded ? PALETTE : quick).map((emoji) => {
        const choice = {
          "aria-label": t("Реакция {{emoji}}", { emoji }),
          className: CHOICE_CLASS,
          onClick: () => onSelect(emoji),
        };
        return isInMenu ? (
          <Menu.CheckboxItem key={emoji} {...choice} checked={chosen.has(emoji)} closeOnClick>
            <EmojiText text={emoji} />
          </Menu.CheckboxItem>
        ) : (
          <button key={emoji} type="button" {...choice} aria-pressed={chosen.has(emoji)}>
            <EmojiText text={emoji} />
          </button>
        );
      })}
      {!isExpanded &&
        (isInMenu ? (
          <Menu.Item aria-label={label} className={expandClass} closeOnClick={false} onClick={expand}>
            {arrow}
          </Menu.Item>
        ) : (
          <button
            type="button"
            aria-label={label}
            aria-expanded={false}
            className={expandClass}
            onClick={(event) => {
              event.stopPropagation();
              expand(event);
            }}
          >
            {arrow}
          </button>
        ))}
    </div>
  );
}

/** The menu itself only knows up and down, which would lead through every emoji. */
function moveAcross(event: KeyboardEvent<HTMLElement>, columns: number) {
  const { key, currentTarget } = event;
  const emoji = [...currentTarget.querySelectorAll<HTMLElement>("[role^=menuitem]")];
  const at = emoji.findIndex((item) => item.matches(":focus"));
  const below = currentTarget.parentElement?.querySelector<HTMLElement>("[data-actions] [role^=menuitem]");
  const targets: Record<string, HTMLElement | null | undefined> = {
    ArrowRight: emoji[at + 1],
    ArrowLeft: emoji[at - 1],
    ArrowUp: emoji[at - columns],
    ArrowDown: emoji[at + columns] ?? below,
  };
  const target = targets[key];
  if (!target) return;
  event.preventDefault();
  event.stopPropagation();
  target.focus();
}
