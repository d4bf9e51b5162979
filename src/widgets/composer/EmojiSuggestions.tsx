import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useMemo, useState } from "react";
import {
  applySkinTone,
  buildEmojiSearchIndex,
  type EmojiRecord,
  type EmojiSearchIndex,
  loadEmojiRecords,
  searchEmojiByBeginning,
} from "@/features/emoji/catalogue";
import { EmojiText } from "@/features/emoji/EmojiText";
import { readEmojiSkinTone, recordRecentEmoji } from "@/features/emoji/preferences";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import type { EmojiShortcodeQuery } from "./emojiShortcode";
import { SuggestionList, suggestionOptionId } from "./SuggestionList";
import { SuggestionPopover } from "./SuggestionPopover";
import type { ComposerController } from "./useComposerController";

interface EmojiSuggestionsProps {
  shortcode: EmojiShortcodeQuery;
  composer: ComposerController;
  field: RefObject<HTMLTextAreaElement | null>;
}

const LIST_ID = "composer-emoji-suggestions";
const LIMIT = 8;
const ROW_HEIGHT = 36;

/** Emoji whose names begin like the one that is being typed. */
export default function EmojiSuggestions({ shortcode, composer, field }: EmojiSuggestionsProps) {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const { start, query } = shortcode;
  const caret = start + 1 + query.length;
  const key = `${start}:${query}`;

  const [index, setIndex] = useState<EmojiSearchIndex | null>(null);
  useEffect(() => {
    let isWanted = true;
    loadEmojiRecords().then(
      (records) => isWanted && setIndex(buildEmojiSearchIndex(records)),
      // The name stays as it was typed, and the next one asks again.
      () => {},
    );
    return () => {
      isWanted = false;
    };
  }, []);

  /** Closed for this name only: with the next letter the list is there again. */
  const [closedKey, setClosedKey] = useState(() =>
    // A draft may end with a name too.
    field.current === document.activeElement ? null : key,
  );
  if (closedKey !== null && closedKey !== key) setClosedKey(null);
  const [active, setActive] = useState({ key, index: 0 });
  const activeIndex = active.key === key ? active.index : 0;
  const items = useMemo(
    () => (index && closedKey !== key ? searchEmojiByBeginning(index, query, LIMIT) : []),
    [index, closedKey, key, query],
  );

  function select(record: EmojiRecord | undefined) {
    if (!record) return;
    const emoji = applySkinTone(record, readEmojiSkinTone());
    composer.written.replaceRange(start, caret, emoji, field.current);
    recordRecentEmoji(emoji);
  }

  const move = (by: number) => setActive({ key, index: (activeIndex + by) % items.length });
  const keys: Record<string, () => void> = {
    ArrowDown: () => move(1),
    ArrowUp: () => move(items.length - 1),
    Enter: () => select(items[activeIndex]),
    Tab: () => select(items[activeIndex]),
    Escape: () => setClosedKey(key),
  };
  const handleKey = useEffectEvent((event: KeyboardEvent) => {
    const act = items.length > 0 && !event.isComposing && keys[event.key];
    if (!act) return;
    event.preventDefault();
    event.stopPropagation();
    act();
  });
  const close = useEffectEvent(() => setClosedKey(key));
  useEffect(() => {
    // On the field itself, to be asked before all that the composer does with its keys.
    const element = field.current;
    const press = (event: KeyboardEvent) => handleKey(event);
    const leave = () => close();
    element?.addEventListener("keydown", press);
    element?.addEventListener("blur", leave);
    return () => {
      element?.removeEventListener("keydown", press);
      element?.removeEventListener("blur", leave);
    };
  }, [field]);

  const optionId = items.length > 0 ? suggestionOptionId(LIST_ID, activeIndex) : null;
  useLayoutEffect(() => {
    const element = field.current;
    if (!element || !optionId) return;
    element.setAttribute("aria-controls", LIST_ID);
    element.setAttribute("aria-activedescendant", optionId);
    return () => {
      element.removeAttribute("aria-controls");
      element.removeAttribute("aria-activedescendant");
    };
  }, [field, optionId]);

  if (items.length === 0) return null;
  return (
    <SuggestionPopover field={field} caret={caret}>
      <SuggestionList
        listId={LIST_ID}
        label={t("Подсказки эмодзи")}
        items={items}
        keyOf={({ hexcode }) => hexcode}
        activeIndex={activeIndex}
        rowHeight={ROW_HEIGHT}
        maxVisibleRows={isMobile ? 6 : 7.5}
        onHighlight={(next) => setActive({ key, index: next })}
        onSelect={select}
      >
        {({ unicode, label, shortcodes }) => (
          <>
            <span aria-hidden className="text-xl leading-none">
              <EmojiText text={unicode} />
            </span>
            <span className="min-w-0 flex-1 truncate">{label}</span>
            {shortcodes[0] && (
              <span className="max-w-1/3 truncate text-muted-foreground text-xs">:{shortcodes[0]}:</span>
            )}
          </>
        )}
      </SuggestionList>
    </SuggestionPopover>
  );
}
