import { LoaderCircle } from "lucide-react";
import { memo, type ReactNode, useMemo, useRef, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useInView } from "@/shared/lib/react/useInView";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { moveInGrid } from "@/shared/ui/moveInGrid";
import { ChatPickerSearchField } from "@/shared/ui/pickers/ChatPickerSearchField";
import { applySkinTone, type EmojiRecord, searchEmoji } from "./catalogue";
import { EmojiText } from "./EmojiText";
import { readEmojiSkinTone, readRecentEmoji, recordRecentEmoji, writeEmojiSkinTone } from "./preferences";
import { SkinToneSelect } from "./SkinToneSelect";
import { useEmojiData } from "./useEmojiData";

const CATEGORIES: [group: number, title: string][] = [
  [0, "Смайлики и эмоции"],
  [1, "Люди и жесты"],
  [3, "Животные и природа"],
  [4, "Еда и напитки"],
  [5, "Путешествия"],
  [6, "Активности"],
  [7, "Предметы"],
  [8, "Символы"],
  [9, "Флаги"],
];
const WAVING_HAND = "1F44B";
const COLUMNS = 8;
const CELL_PX = 36;
const MAX_FOUND = 64;
const MAX_RECENTS = 16;

interface Choice {
  record: EmojiRecord;
  emoji: string;
}

interface EmojiPickerProps {
  /** The picker stays open, so that several can be chosen. */
  onSelect: (emoji: string) => void;
  autoFocusSearch?: boolean;
}

export function EmojiPicker({ onSelect, autoFocusSearch = false }: EmojiPickerProps) {
  const { t } = useI18n();
  const data = useEmojiData();
  const [query, setQuery] = useState("");
  const [tone, setTone] = useState(readEmojiSkinTone);
  // As they were at the opening: a pick must not move another emoji under the pointer.
  const [recents] = useState(readRecentEmoji);
  const body = useRef<HTMLDivElement>(null);

  const records = data.state === "ready" ? data.records : undefined;
  const recentChoices = useMemo(
    () => findChoices(recents.slice(0, MAX_RECENTS), records),
    [recents, records],
  );
  const categories = useMemo(
    () =>
      CATEGORIES.map(([group, title]) => ({
        title,
        choices: (records ?? []).filter((record) => record.group === group).map(inTone(tone)),
      })),
    [records, tone],
  );
  const pick = useStableCallback((emoji: string) => {
    recordRecentEmoji(emoji);
    onSelect(emoji);
  });

  const panelClass = "flex h-95 min-h-0 w-80 max-w-full flex-col";
  if (data.state !== "ready") {
    return (
      <div className={mergeClassNames(panelClass, "items-center justify-center")}>
        {data.state === "loading" ? (
          <LoaderCircle
            role="status"
            aria-label={t("Загрузка")}
            className="size-6 animate-spin text-muted-foreground"
          />
        ) : (
          <LoadErrorState title={t("Не удалось загрузить эмодзи")} onRetry={data.retry} />
        )}
      </div>
    );
  }

  const found = query.trim() ? searchEmoji(data.index, query, MAX_FOUND).map(inTone(tone)) : null;
  return (
    <div className={panelClass}>
      <div className="flex items-center gap-1.5 p-2">
        <ChatPickerSearchField
          inputRef={(field) => {
            if (autoFocusSearch && !body.current) field?.focus({ preventScroll: true });
          }}
          value={query}
          onChange={setQuery}
          onKeyDown={(event) => {
            if (event.nativeEvent.isComposing) return;
            const first = body.current?.querySelector<HTMLElement>("button");
            if (event.key === "ArrowDown") first?.focus();
            else if (event.key === "Enter" && found) first?.click();
            else return;
            event.preventDefault();
          }}
          placeholder={t("Поиск эмодзи")}
          ariaLabel={t("Поиск эмодзи")}
          showEnterHint={false}
          className="h-9 min-w-0 flex-1"
        />
        <SkinToneSelect
          hand={data.records.find(({ hexcode }) => hexcode === WAVING_HAND)}
          tone={tone}
          onChange={(next) => {
            writeEmojiSkinTone(next);
            setTone(next);
          }}
        />
      </div>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys lead through the buttons in it */}
      <div
        ref={body}
        className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-2 pb-2"
        onKeyDown={moveInGrid}
      >
        {found ? (
          found.length > 0 ? (
            <EmojiGrid choices={found} onPick={pick} />
          ) : (
            <p role="status" className="py-12 text-center text-muted-foreground text-sm">
              {t("Ничего не найдено")}
            </p>
          )
        ) : (
          <>
            {recentChoices.length > 0 && (
              <EmojiSection title={t("Недавние")} choices={recentChoices} onPick={pick} />
            )}
            {categories.map(
              ({ title, choices }) =>
                choices.length > 0 && (
                  <EmojiSection key={title} title={t(title)} choices={choices} onPick={pick} />
                ),
            )}
          </>
        )}
      </div>
    </div>
  );
}

const inTone =
  (tone: number) =>
  (record: EmojiRecord): Choice => ({
    record,
    emoji: applySkinTone(record, Math.min(tone, record.skins?.length ?? 0)),
  });

/** What the catalogue doesn't know is left out. */
function findChoices(recents: readonly string[], records: readonly EmojiRecord[] = []): Choice[] {
  return recents.flatMap((emoji) => {
    const record = records.find(
      ({ unicode, skins }) => unicode === emoji || skins?.some((skin) => skin.unicode === emoji),
    );
    return record ? { record, emoji } : [];
  });
}

interface EmojiGridProps {
  choices: readonly Choice[];
  onPick: (emoji: string) => void;
}

function EmojiSection({ title, ...grid }: EmojiGridProps & { title: string }): ReactNode {
  // Almost two thousand buttons at once would be felt when the picker opens.
  const [place, isNear] = useInView({ rootMargin: "400px", freezeOnceVisible: true });
  const rows = Math.ceil(grid.choices.length / COLUMNS);
  return (
    <section aria-label={title}>
      <h3 className="px-1.5 pt-2 pb-1 font-medium text-muted-foreground text-xs">{title}</h3>
      <div ref={place} style={{ minHeight: rows * CELL_PX }}>
        {isNear && <EmojiGrid {...grid} />}
      </div>
    </section>
  );
}

const EmojiGrid = memo(function EmojiGrid({ choices, onPick }: EmojiGridProps) {
  return (
    <div className="grid grid-cols-8 justify-items-center">
      {choices.map(({ record, emoji }, index) => (
        <button
          key={record.hexcode + emoji}
          type="button"
          title={record.label}
          aria-label={record.label}
          // The arrow keys lead to the others.
          tabIndex={index === 0 ? 0 : -1}
          className="flex size-9 items-center justify-center rounded-lg text-2xl leading-none outline-none hover:bg-accent focus-visible:focus-ring-inside"
          onClick={() => onPick(emoji)}
        >
          <EmojiText text={emoji} />
        </button>
      ))}
    </div>
  );
});
